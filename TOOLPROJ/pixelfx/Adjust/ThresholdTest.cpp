#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
constexpr int32_t kThreshold = 16910;
enum Item { kField = 101, kHistogram = 200, kAuto = 201 };
class Threshold : public FilterTest {};
} // namespace

TEST_F(Threshold, ComparesTheGreyValue) {
    struct Case {
        Picture picture;
        const char* level;
        std::vector<Plane> expected;
    };
    const Case cases[] = {
        {{kGrayMode, 1, 2, {{127, 128}}}, "128", {{0, 255}}},
        {{kMultichannelMode, 1, 2, {{0, 1}}}, "1", {{0, 255}}},
        // 77 red, 150 green and 28 blue of 255
        {{kRgbMode, 1, 3, {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}}},
         "77",
         std::vector<Plane>(3, {255, 255, 0})},
        {{kCmykMode, 1, 2, {{255, 0}, {255, 0}, {255, 0}, {200, 200}}},
         "128",
         {{255, 255}, {255, 255}, {255, 255}, {255, 0}}},
        {{kLabMode, 1, 2, {{99, 100}, {5, 6}, {7, 8}}}, "100", {{0, 255}, {128, 128}, {128, 128}}},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Filter(kThreshold, tested.picture, {{"level", tested.level}}).planes, tested.expected)
            << tested.picture.mode;
    const Picture hsl = Picture::Noise(kHslMode, 3, 3);
    EXPECT_EQ(Filter(kThreshold, hsl).planes, hsl.planes);
}

TEST_F(Threshold, WorksOnPicturesLargerThanATile) {
    const Picture picture = Picture::Noise(kRgbMode, 150, 1100);
    const Picture result = Filter(kThreshold, picture);
    const Plane &red = picture.planes[0], &green = picture.planes[1], &blue = picture.planes[2];
    for (size_t i = 0; i < red.size(); ++i)
        ASSERT_EQ(result.planes[2][i], (77 * red[i] + 150 * green[i] + 28 * blue[i]) / 255 >= 128 ? 255 : 0);
}

TEST_F(Threshold, TheDialogSetsTheLevelFromTheHistogram) {
    const Picture picture{kGrayMode, 1, 11, {{100, 100, 100, 100, 100, 100, 100, 100, 100, 100, 200}}};
    FilterWithDialog(kThreshold, picture, [](HWND dialog) {
        const auto level = [&] { return host->GetDialogItemValue(dialog, kField); };
        EXPECT_EQ(level(), 128);
        person::Click(dialog, kAuto);
        EXPECT_EQ(level(), 101);
        const HWND graph = GetDlgItem(dialog, kHistogram);
        RECT area;
        GetClientRect(graph, &area);
        person::Drag(graph, {{50, 5}, {-20, 5}});
        EXPECT_EQ(level(), 1);
        person::Drag(graph, {{50, 5}, {area.right + 20, 5}});
        EXPECT_EQ(level(), 254);
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "threshold.png").c_str()));
    });
    EXPECT_EQ(recorded[0].value, 254);
    Filter(kThreshold, picture);
    EXPECT_EQ(recorded[0].value, 254) << "the next run begins with it";

    const Picture bright{kGrayMode, 1, 2, {{254, 255}}};
    EXPECT_EQ(
        FilterWithDialog(kThreshold, bright, [](HWND dialog) { person::Click(dialog, kAuto); }).planes[0],
        Plane({0, 255}));
}
