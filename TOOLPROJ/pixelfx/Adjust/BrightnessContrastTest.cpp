#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
constexpr int32_t kBrightnessContrast = 17020;
class BrightnessContrast : public FilterTest {};
} // namespace

TEST_F(BrightnessContrast, MapsTheLevels) {
    const Picture levels{kGrayMode, 1, 5, {{0, 100, 128, 200, 255}}};
    struct Case {
        const char *brightness, *contrast;
        Plane expected;
    };
    const Case cases[] = {
        {"0", "0", {0, 100, 128, 200, 255}},
        {"20", "0", {20, 120, 148, 220, 255}},
        {"0", "100", {0, 0, 255, 255, 255}},
        {"100", "100", {0, 255, 255, 255, 255}}, // the step lies at 28
        {"-28", "-100", {100, 100, 100, 100, 100}},
        {"10", "50", {0, 84, 152, 255, 255}}, // the brightness is spread with the rest
        {"10", "-50", {84, 125, 137, 166, 189}},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Filter(kBrightnessContrast, levels,
                         {{"brightness", tested.brightness}, {"contrast", tested.contrast}})
                      .planes[0],
                  tested.expected)
            << tested.brightness << ' ' << tested.contrast;
}

TEST_F(BrightnessContrast, LabImagesChangeInLightnessOnly) {
    const Picture lab = Picture::Noise(kLabMode, 3, 5);
    const Picture changed = Filter(kBrightnessContrast, lab, {{"brightness", "40"}});
    EXPECT_NE(changed.planes[0], lab.planes[0]);
    EXPECT_EQ(changed.planes[1], lab.planes[1]);
    EXPECT_EQ(changed.planes[2], lab.planes[2]);
}

TEST_F(BrightnessContrast, TransparentPixelsKeepTheirColorOverWhite) {
    // A mask crosses the tiles of the image; under it the levels are the same everywhere.
    constexpr int kHeight = 130, kWidth = 300;
    Picture picture{kRgbMode, kHeight, kWidth, std::vector<Plane>(4, Plane(kHeight * kWidth))};
    for (size_t i = 0; i < kHeight * kWidth; ++i) {
        const int mask = picture.planes[3][i] = uint8_t(i % kWidth < 200 ? 255 : 51);
        for (int plane = 0; plane < 3; ++plane)
            picture.planes[size_t(plane)][i] = uint8_t(255 - mask + mask * 100 / 255);
    }
    const Picture changed = Filter(kBrightnessContrast, picture, {{"brightness", "50"}});
    EXPECT_EQ(changed.planes[3], picture.planes[3]);
    for (size_t i = 0; i < kHeight * kWidth; ++i)
        ASSERT_EQ(changed.planes[1][i], i % kWidth < 200 ? 150 : 204 + 30) << i;
}
