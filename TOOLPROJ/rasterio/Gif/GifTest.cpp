#include "TOOLPROJ/rasterio/Gif/Mapping.h"
#include "TOOLPROJ/rasterio/Gif/Passes.h"
#include "TOOLPROJ/rasterio/Testing/Pictures.h"
#include "TOOLPROJ/rasterio/Testing/Suites.h"

#include <gmock/gmock.h>
#include <random>

namespace {
using testing::ElementsAre;
using testing::HasSubstr;

struct Gif : Pictures {
    static std::string Decoded(ImageRef image, const GifExportSettings& settings,
                               const std::string& as = "rgb") {
        EXPECT_EQ(ExportToFile(image, GifRequest(settings), Path("a.gif")), kNoError);
        return OutputOf("gm convert " + Path("a.gif") + " -depth 8 " + as + ":-");
    }
    static ImageRef Row(const std::vector<Rgb>& colors) {
        return MakeImage(kRgbMode, int32_t(colors.size()), 1, false,
                         [&](size_t x, int, size_t i) { return colors[x][i]; });
    }
};

TEST_F(Gif, FewColoursSurviveTheExactPalette) {
    for (const auto [colors, width, height] :
         {std::array{1, 1, 1}, {2, 9, 10}, {5, 200, 133}, {256, 200, 133}}) {
        std::minstd_rand random;
        std::vector<int> picks(size_t(width) * size_t(height));
        for (int& pick : picks) pick = int(random() % unsigned(colors));
        const ImageRef image =
            MakeImage(kRgbMode, width, height, false, [&, width = width](int x, int y, int i) {
                return picks[size_t(y) * size_t(width) + size_t(x)] * (1 + 36 * i);
            });
        for (const int32_t interlaced : {0, 1})
            EXPECT_TRUE(Decoded(image, {.palette = kPaletteExact, .interlaced = interlaced}) ==
                        SamplesOf(image, 3))
                << colors;
    }
}

TEST_F(Gif, PalettesFollowTheirRules) {
    const struct {
        GifExportSettings settings;
        std::vector<Rgb> pixels, shown;
    } cases[] = {
        {{.maxColors = 1}, {{10}, {11}, {11}}, {{11}, {11}, {11}}},
        {{.maxColors = 1}, {{10}, {11}}, {{10}, {10}}},
        // Paper stays as white as it is.
        {{.maxColors = 1}, {{255}, {255}, {255}, {216}}, {{255}, {255}, {255}, {255}}},
        // Green is cut before red, and in the middle of the colours, not of their range.
        {{.maxColors = 2}, {{0, 0}, {100, 2}, {0, 4}, {100, 100}}, {{50, 1}, {50, 1}, {50, 1}, {50, 52}}},
        {{.palette = 7}, {{30, 70, 250}}, {{51, 51, 255}}},
        {{.palette = kPaletteUniform}, {{60, 130, 200}}, {{63, 127, 191}}},
        // The entry that most pixels are near stays, not that of most colours.
        {{.maxColors = 1, .palette = kPaletteWeb216}, {{0}, {0}, {0}, {250}, {251}}, std::vector<Rgb>(5)},
        // More colours than are allowed get a palette that suits them, however few they are.
        {{.maxColors = 2, .palette = kPaletteExact},
         {{10}, {10}, {11}, {200}, {200}},
         {{10}, {10}, {10}, {200}, {200}}},
        {{.maxColors = 3, .palette = kPaletteExact}, {{10}, {11}, {200}}, {{10}, {11}, {200}}},
    };
    for (const auto& [settings, pixels, shown] : cases)
        EXPECT_EQ(Decoded(Row(pixels), settings), SamplesOf(Row(shown), 3));
}

TEST_F(Gif, AChannelMakesPixelsTransparent) {
    const ImageRef image =
        MakeImage(kGrayMode, 2, 1, true, [](int x, int, int channel) { return channel ? 100 + x : 9; });
    const std::string shown = Decoded(image, {.transparencyMode = image->channels[1].id}, "rgba");
    EXPECT_EQ(shown, std::string("\xff\xff\xff\0\x09\x09\x09\xff", 8));
    Decoded(image, {.transparencyMode = 999});
    EXPECT_THAT(OutputOf("gifsicle -I " + Path("a.gif")), testing::Not(HasSubstr("transparent")));
}

TEST(GifMapping, FindsTheEntryThatTryingAllWould) {
    std::minstd_rand random;
    const auto anyColor = [&] { return Rgb{uint8_t(random()), uint8_t(random()), uint8_t(random() % 40)}; };
    Palette colors(256);
    std::ranges::generate(colors, anyColor);
    colors[200] = colors[100];
    FlatPalette flat(colors);
    for (int i = 0; i < 5000; ++i) {
        const Rgb color = anyColor();
        const auto nearest = std::ranges::min_element(colors, {}, [&](const Rgb& entry) {
            const double mean = (entry[0] + color[0]) / 512.0;
            const int r = entry[0] - color[0], g = entry[1] - color[1], b = entry[2] - color[2];
            return float((2 + mean) * r * r + 4 * g * g + (2.99609375 - mean) * b * b);
        });
        ASSERT_EQ(flat.FindNearestPaletteEntry(color), nearest - colors.begin());
    }
}

TEST(GifMapping, ErrorsGoToThreeNeighboursUnlessTheyLeaveTheRange) {
    FlatPalette flat({{100, 100, 100}});
    std::vector<Rgb> row{{100, 100, 100}, {97, 120, 100}, {102, 250, 100}}, below(3, {50, 50, 50});
    uint8_t indices[3];
    DiffuseErrors(flat, row, below, 1, indices);
    EXPECT_THAT(row[2], ElementsAre(101, 250, 100));
    EXPECT_THAT(below, ElementsAre(Rgb{50, 55, 50}, Rgb{48, 92, 50}, Rgb{51, 88, 50}));
}

TEST(GifMapping, ErrorsDoNotGrowOnWhitePaper) {
    const std::vector<Rgb> paper(20, {255, 255, 255});
    FlatPalette flat({paper[0], {0, 0, 0}});
    std::vector<Rgb> row = paper, below;
    row[0] = row[1] = {246, 246, 246};
    uint8_t indices[20];
    for (int y = 0; y < 10; ++y, row.swap(below)) {
        below = paper;
        DiffuseErrors(flat, row, below, 1, indices);
    }
    int32_t missing = 0;
    for (const Rgb& color : row) missing += 255 - color[0];
    EXPECT_LE(missing, 2 * 9);
}

TEST(GifPasses, StepsAndSinglePixelsAreCleanedUp) {
    EXPECT_THAT(OptimizeIndices({5, 5, 7, 5, 5}, 5), ElementsAre(5, 5, 5, 5, 5));
    EXPECT_THAT(OptimizeIndices({1, 1, 1, 1, 1, 2, 2, 3, 1, 1, 1, 1}, 4),
                ElementsAre(1, 1, 1, 1, 1, 1, 2, 3, 1, 1, 1, 1));
    EXPECT_THAT(OptimizeIndices({1, 1, 1, 1, 3, 2, 2, 1, 1, 1, 1, 1}, 4),
                ElementsAre(1, 1, 1, 1, 3, 2, 1, 1, 1, 1, 1, 1));
}

TEST(GifPasses, ThinLinesSurviveTheCleanUp) {
    const Plane lines[] = {{1, 1, 2, 1, 1, 1, 1, 2, 1, 1, 1, 1, 2, 1, 1},  // upright
                           {1, 2, 1, 1, 1, 1, 1, 2, 1, 1, 1, 1, 1, 2, 1},  // slanting
                           {2, 1, 1, 1, 1, 1, 2, 2, 1, 1, 1, 1, 1, 2, 1}}; // in steps of two
    for (const Plane& line : lines) EXPECT_EQ(OptimizeIndices(line, 5), line);
}

TEST(GifPasses, CodesGrowWiderWithTheTable) {
    EXPECT_THAT(CompressLzw(Plane(8), 2), ElementsAre(0x84, 0x6F, 0x05));
}
} // namespace
