// How texts and pictures look that a document of the older program holds.
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/legacydoc/Proof/Builder.h"

#include <fstream>
#include <gmock/gmock.h>

namespace proof {
namespace {
using testing::DoubleNear;

struct Contents : SceneTest {
    Contents() : SceneTest({"legacydoc", "rasterio"}) { builder.layers.push_back({"Layer"}); }

    void Open() {
        const std::string path = Written("built.zvs");
        std::ofstream(path, std::ios::binary) << builder.File();
        Play("open \"" + path + '"');
    }

    Builder builder{{false, 105, false}};
};

// A Windows metafile, whose records have their arguments in reverse order.
struct Metafile {
    Bytes records{false};

    Metafile& Record(int function, std::initializer_list<int64_t> arguments, const std::string& rest = "") {
        records.Longs({int64_t(3 + arguments.size() + rest.size() / 2)}).Shorts({function});
        records.Shorts(arguments).Raw(rest);
        return *this;
    }
    // Behind a frame of three millimetres, as most such files have it.
    std::string Data() const {
        const Bytes end = Bytes{false}.Longs({3}).Shorts({0});
        Bytes data = Bytes{false}.At(10).Shorts({8, 8}).At(22).Shorts({1, 9, 0x300});
        data.Longs({(18 + SizeOf(records) + SizeOf(end)) / 2}).Shorts({9}).Longs({100}).Shorts({0});
        return data.Raw(records).Raw(end);
    }
};

// One line for each size, with the heights that the older program had.
std::string Lines(const Builder& builder, const std::vector<std::pair<int, double>>& sizes) {
    const int count = int(sizes.size()), length = 2 * count - 1;
    const auto perLine = [&](auto add) {
        Bytes bytes = builder.New();
        for (int i = 0; i < count; ++i) add(bytes, i);
        return bytes;
    };
    std::string letters;
    for (int i = 0; i < count; ++i) letters += "A\r";
    letters.back() = 0; // a pad byte
    Bytes data = builder.New().At(14).Shorts({0x7071, 0}).Longs({length}).Shorts({0, 0});
    data.Longs({20 + 6 * (count + 1), 8 * (count + 1), 50 * count}).Raw(letters);
    data.Shorts({count, count}).Longs({0, 0, 0, 0});
    data.Raw(perLine([](Bytes& runs, int i) { runs.Longs({2 * i}).Shorts({i}); }));
    data.Longs({length + 1}).Shorts({-1});
    for (const auto& [size, height] : sizes)
        data.Raw(builder.New()
                     .Shorts({1, size + 2, size - 2, 1, 0, size})
                     .Color(0)
                     .Longs({0, 0x40004000, 0x40004000})
                     .At(50));
    data.Raw(perLine([&](Bytes& lines, int i) {
            lines.Fixeds({sizes[size_t(i)].second, 0});
        }))
        .Fixeds({0, 0});
    data.Raw(builder.New()
                 .Shorts({2})
                 .Raw("DeR2")
                 .Longs({0})
                 .Shorts({count})
                 .Longs({4 * (count + 1), 2 * (count + 1), 4 * (count + 1), 0, 0, 0, 0})
                 .At(120));
    data.Raw(perLine([](Bytes& starts, int i) { starts.Longs({2 * i}); })).Longs({length});
    return data.Raw(std::string(size_t(6 * (count + 1)), '\0'));
}

TEST_F(Contents, EachLineKeepsItsShareOfATextsHeight) {
    constexpr double kHeights = 36 + 15 + 15;
    builder.Put({.type = 2,
                 .box = {10, 10, 200, 10 + kHeights},
                 .data = Lines(builder, {{28, 36}, {12, 15}, {12, 15}}),
                 .fillPattern = 0});
    Open();
    TextObjectInfo text;
    ASSERT_TRUE(host->GetTextObjectInfo(Objects().at(0), &text));
    ASSERT_GE(text.lineCount, 3);
    const auto height = [&](int line) { return double(text.lines[line].height) / kFixedOne; };
    EXPECT_THAT(height(0) + height(1) + height(2), DoubleNear(kHeights, 1));
    EXPECT_THAT(height(0) / height(1), DoubleNear(28.0 / 12, 0.05));
    EXPECT_THAT(height(1), DoubleNear(height(2), 0.01));
}

TEST_F(Contents, WindowsPicturesAreDrawnInTheSizeThatShows) {
    constexpr int kSetWindowExt = 0x020C, kCreatePen = 0x02FA, kCreateBrush = 0x02FC, kSelect = 0x012D,
                  kLineTo = 0x0213, kMoveTo = 0x0214, kRectangle = 0x041B, kPatBlt = 0x061D,
                  kStretchDib = 0x0F43, kClip = 0x0416, kFloodFill = 0x0419, kSetBackColor = 0x0201,
                  kExtTextOut = 0x0A32;
    const Bytes dib = Bytes{false}
                          .Longs({40, 2, 1})
                          .Shorts({1, 24})
                          .At(40)
                          .Chars({0xFF, 0, 0, 0, 0xFF, 0, 0, 0}); // blue, then green
    Metafile metafile;
    metafile.Record(kSetWindowExt, {100, 200})
        .Record(kCreateBrush, {0, 0xFF, 0, 0}) // red
        .Record(kCreatePen, {0, 10, 0, 0, 0})
        .Record(kSelect, {0})
        .Record(kPatBlt, {0x21, 0xF0, 100, 200, 0, 0})                         // the ground
        .Record(kStretchDib, {0x20, 0xCC, 0, 1, 2, 0, 0, 20, 40, 10, 10}, dib) // a picture on it
        .Record(kSetBackColor, {0xFFFF, 0})                                    // yellow
        .Record(kExtTextOut, {0, 0, 0, 2, 130, 10, 150, 20})                   // a box without text
        .Record(kCreateBrush, {2, 0, 0, 0})                                    // black lines
        .Record(kSelect, {2})
        .Record(kPatBlt, {0x21, 0xF0, 10, 10, 10, 160})
        .Record(kSelect, {1})
        .Record(kMoveTo, {50, 110})
        .Record(kLineTo, {50, 190})
        .Record(kFloodFill, {0, 0, 0, 0})
        .Record(kClip, {90, 60, 60, 10})
        .Record(kRectangle, {95, 100, 70, 0});
    builder.Put({.type = 19, .box = {100, 200, 300, 300}, .data = metafile.Data()});
    Open();
    const struct {
        const char* what;
        double x, y;
        uint32_t color;
    } spots[] = {
        {"the ground", 290, 210, 0xFF0000},
        {"the picture's left half", 115, 220, 0x0000FF},
        {"the picture's right half", 145, 220, 0x00FF00},
        {"a line of ten points", 250, 253, 0},
        {"beside the line", 250, 258, 0xFF0000},
        {"beside the clip", 180, 285, 0xFF0000},
        {"the edge of a shape within the clip", 140, 272, 0},
        {"a box behind no text", 240, 215, 0xFFFF00},
        {"a hatch, in its mean shade", 265, 215, 0xDFDFDF},
    };
    for (const auto& [what, x, y, color] : spots) EXPECT_EQ(PixelAt(x, y), color) << what;
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_THAT(ShownAlerts()[0].message, testing::HasSubstr("flood fills"));
}
} // namespace
} // namespace proof
