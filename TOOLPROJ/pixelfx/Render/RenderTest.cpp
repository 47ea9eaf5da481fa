#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Ground/Tables.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>

namespace {
enum { kClouds = 16200, kWheel = 16210 };
class Render : public FilterTest {};
} // namespace

TEST_F(Render, OneSeedMakesTheSameClouds) {
    for (const auto& [height, width] : {std::pair{100, 100}, {100, 300}, {200, 66}, {2, 40}, {1, 1}}) {
        const Picture blank{kRgbMode, height, width,
                            std::vector<Plane>(4, Plane(size_t(height * width), 50))};
        const Picture first = Filter(kClouds, blank, {{"seed", "12"}});
        EXPECT_EQ(first.planes[3], Plane(size_t(height * width), 255)) << "opaque";
        EXPECT_EQ(first.planes, Filter(kClouds, blank, {{"seed", "12"}}).planes);
        if (height < 3) continue;
        EXPECT_NE(first.planes[0], Filter(kClouds, blank, {{"seed", "13"}}).planes[0]);
        // Soft: neighbours are alike, but not all of it is.
        int largestStep = 0;
        for (size_t i = 1; i < size_t(width); ++i)
            largestStep = std::max(largestStep, std::abs(first.planes[0][i] - first.planes[0][i - 1]));
        EXPECT_LT(largestStep, 64);
        const auto lowerHalf = first.planes[0].begin() + height / 2 * width;
        const auto [darkest, lightest] = std::minmax_element(lowerHalf, first.planes[0].end());
        EXPECT_GT(*lightest - *darkest, 20);
    }
}

TEST_F(Render, CloudsTakeTheColorsOfTheSelectedObject) {
    host->NewDocumentOfKind(kDocumentIllustration);
    const ObjectRef object = host->NewObject();
    host->SetObjectKind(kObjKindRect, object);
    host->InsertObject(object);
    ColorSpec color;
    host->MakeColorFromRGB({0, 0, 0xffff}, &color);
    host->SetObjectFill(object, kFillColor, &color, sizeof color, nullptr);
    host->MakeColorFromRGB({0, 0xffff, 0}, &color);
    host->SetObjectPen(object, kFillColor, &color, sizeof color, nullptr);
    hostGlobals->hostServices->selection->SelectObject(object, nullptr, 0);

    const Picture clouds = Filter(kClouds, {kRgbMode, 50, 50, std::vector<Plane>(3, Plane(2500, 9))});
    EXPECT_EQ(clouds.planes[0], Plane(2500, 0));
    for (size_t i = 0; i < 2500; ++i) ASSERT_NEAR(clouds.planes[1][i] + clouds.planes[2][i], 255, 1);
}

TEST_F(Render, TheWheelHasItsHuesAround) {
    constexpr size_t kSide = 101;
    const Picture blank{kRgbMode, kSide, kSide, std::vector<Plane>(4, Plane(kSide * kSide, 7))};
    const Picture wheel = Filter(kWheel, blank);
    const auto colorAt = [&](size_t row, size_t column) {
        const size_t place = row * kSide + column;
        return std::vector<int>{wheel.planes[0][place], wheel.planes[1][place], wheel.planes[2][place],
                                wheel.planes[3][place]};
    };
    EXPECT_EQ(colorAt(50, 50), (std::vector<int>{110, 0, 0, 255}));
    EXPECT_EQ(colorAt(0, 0), (std::vector<int>{255, 255, 255, 255}));
    EXPECT_GT(colorAt(50, 75)[0], colorAt(50, 75)[1]) << "red on the right";
    EXPECT_GT(colorAt(25, 50)[1], colorAt(25, 50)[2]) << "green above";
    EXPECT_GT(colorAt(75, 50)[2], colorAt(75, 50)[1]) << "blue below";
}

TEST_F(Render, TheWheelLeavesNoBlackInkOfWhatWasThere) {
    const Picture dark{kCmykMode, 20, 20, std::vector<Plane>(4, Plane(400, 7))};
    EXPECT_EQ(Filter(kWheel, dark).planes[3], Plane(400, 255));
}
