#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
constexpr int32_t kZoomBlur = 18250;
class ZoomBlur : public FilterTest {};
} // namespace

TEST_F(ZoomBlur, AveragesAlongTheRay) {
    // The centre is column 5; the factors are 1, 1.1 and 1.2, or 1, 0.9 and 0.8.
    const Picture row{kGrayMode, 1, 10, {{0, 10, 20, 30, 40, 50, 60, 70, 80, 90}}};
    struct Case {
        const char *zoom, *span;
        Plane expected;
    };
    const Case cases[] = {
        {"0", "100", row.planes[0]},
        {"100", "1", row.planes[0]},
        {"100", "3", {0, 3, 13, 23, 33, 50, 60, 70, 80, 90}},
        {"-100", "3", {3, 10, 20, 30, 40, 50, 53, 63, 73, 83}},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Filter(kZoomBlur, row, {{"zoom", tested.zoom}, {"span", tested.span}, {"smoothness", "10"}})
                      .planes[0],
                  tested.expected)
            << tested.zoom << ' ' << tested.span;
}

TEST_F(ZoomBlur, WithoutZoomLargePicturesStay) {
    const Picture noise = Picture::Noise(kCmykMode, 3, 1100);
    EXPECT_EQ(Filter(kZoomBlur, noise, {{"zoom", "0"}}).planes, noise.planes);
}

TEST_F(ZoomBlur, TheCenterMoves) {
    const Picture noise = Picture::Noise(kRgbMode, 30, 40);
    const Picture blurred =
        Filter(kZoomBlur, noise, {{"zoom", "100"}, {"horizontal", "-1000"}, {"vertical", "-1000"}});
    for (size_t plane = 0; plane < 3; ++plane) {
        EXPECT_EQ(blurred.planes[plane][0], noise.planes[plane][0]);
        EXPECT_NE(blurred.planes[plane], noise.planes[plane]);
    }
}
