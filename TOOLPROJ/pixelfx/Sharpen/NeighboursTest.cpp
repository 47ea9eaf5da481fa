#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
enum {
    kBlur = 16000,
    kBlurEdges = 16005,
    kBlurMore = 16010,
    kSharpen = 16300,
    kSharpenMore = 16310,
    kSharpenEdges = 16320
};
class Neighbours : public FilterTest {};
} // namespace

TEST_F(Neighbours, ChangeAPointAndWhatIsAroundIt) {
    const auto cross = [](uint8_t corner, uint8_t side, uint8_t middle) {
        return Plane{corner, side, corner, side, middle, side, corner, side, corner};
    };
    const Picture point{kGrayMode, 3, 3, {cross(100, 100, 164)}};
    const Picture faint{kGrayMode, 3, 3, {cross(100, 100, 108)}};
    // The means around the point are 104, 108 and 116.
    EXPECT_EQ(Filter(kBlur, point).planes[0], cross(101, 102, 152));
    EXPECT_EQ(Filter(kBlurMore, point).planes[0], cross(104, 108, 116));
    EXPECT_EQ(Filter(kBlurEdges, point).planes[0], cross(100, 100, 116));
    EXPECT_EQ(Filter(kBlurEdges, faint).planes[0], faint.planes[0]);
    EXPECT_EQ(Filter(kSharpen, point).planes[0], cross(98, 96, 188));
    EXPECT_EQ(Filter(kSharpenMore, point).planes[0], cross(92, 84, 255));
    EXPECT_EQ(Filter(kSharpenEdges, point).planes[0], cross(100, 100, 188));
    EXPECT_EQ(Filter(kSharpenEdges, faint).planes[0], faint.planes[0]);
}

TEST_F(Neighbours, OnlyBlurringTouchesTheTransparency) {
    const Picture picture = Picture::Noise(kRgbMode, 5, 7, true);
    for (const int filter : {kBlur, kBlurMore, kSharpen, kSharpenMore, kSharpenEdges}) {
        const Picture changed = Filter(filter, picture);
        for (size_t plane = 0; plane < 3; ++plane) EXPECT_NE(changed.planes[plane], picture.planes[plane]);
        EXPECT_EQ(changed.planes[3] != picture.planes[3], filter == kBlur || filter == kBlurMore) << filter;
    }
}
