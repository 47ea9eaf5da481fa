#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
constexpr int32_t kTraceContour = 16410;
class TraceContour : public FilterTest {};
} // namespace

TEST_F(TraceContour, DrawsTheChosenSideOfTheLevel) {
    const Picture spot{kGrayMode, 4, 4, {{0, 0, 0, 0, 0, 9, 9, 0, 0, 9, 9, 9, 0, 0, 9, 9}}};
    struct Case {
        const char *level, *edge;
        Plane expected;
    };
    constexpr uint8_t W = 255;
    const Case cases[] = {
        {"9", "lower", {W, W, W, W, W, 0, 0, W, W, 0, W, 0, W, W, 0, W}},
        {"9", "upper", {W, 0, 0, W, 0, W, W, 0, 0, W, W, W, W, 0, W, W}},
        {"0", "lower", Plane(16, W)},
        {"10", "upper", Plane(16, W)},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Filter(kTraceContour, spot, {{"level", tested.level}, {"edge", tested.edge}}).planes[0],
                  tested.expected)
            << tested.level << ' ' << tested.edge;
}

TEST_F(TraceContour, LabImagesLoseTheirColor) {
    const Picture traced = Filter(kTraceContour, Picture::Noise(kLabMode, 3, 5));
    EXPECT_EQ(traced.planes[1], Plane(15, 128));
    EXPECT_EQ(traced.planes[2], Plane(15, 128));
}

TEST_F(TraceContour, TheEdgeIsChosenInTheDialog) {
    enum { kUpper = 105 };
    const Picture step{kGrayMode, 1, 2, {{100, 200}}};
    const Picture traced = FilterWithDialog(kTraceContour, step,
                                            [](HWND dialog) { EXPECT_TRUE(person::Click(dialog, kUpper)); });
    EXPECT_EQ(traced.planes[0], Plane({0, 255}));
}
