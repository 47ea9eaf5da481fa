#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <cmath>

namespace {
constexpr int32_t kRadialBlur = 18249;
class RadialBlur : public FilterTest {};
} // namespace

TEST_F(RadialBlur, SmearsAlongCirclesOnly) {
    // Rings around the centre stay nearly as they are; spokes are gone far from it.
    constexpr int kSide = 101, kMiddle = 50;
    Picture picture{kRgbMode, kSide, kSide, std::vector<Plane>(3, Plane(kSide * kSide))};
    for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < kSide; ++x) {
            const double angle = std::atan2(y - kMiddle, x - kMiddle);
            picture.planes[0][size_t(y * kSide + x)] = uint8_t(3 * std::hypot(x - kMiddle, y - kMiddle));
            picture.planes[1][size_t(y * kSide + x)] = uint8_t(128 + 100 * std::cos(angle * 12));
        }
    const Picture blurred = Filter(kRadialBlur, picture, {{"spin", "30"}, {"quality", "best"}});
    for (int place = 15; place < kMiddle; ++place) {
        const size_t i = size_t((kMiddle + place / 2) * kSide + kMiddle + place / 2);
        EXPECT_NEAR(blurred.planes[0][i], picture.planes[0][i], 5);
        EXPECT_NEAR(blurred.planes[1][i], 128, 30);
    }
    EXPECT_EQ(blurred.planes[1][kMiddle * kSide + kMiddle], picture.planes[1][kMiddle * kSide + kMiddle]);
}

TEST_F(RadialBlur, FewSamplesAreTakenFromBothEndsOfTheArc) {
    // A spin of 1 degree gives the two ends of the arc, half a degree away; here they lie on the same pixels.
    Picture noise = Picture::Noise(kGrayMode, 9, 9);
    const Picture blurred = Filter(kRadialBlur, noise, {{"spin", "1"}, {"vertical", "-1000"}});
    EXPECT_EQ(blurred.planes[0][4], noise.planes[0][4]);
    ASSERT_EQ(recorded.size(), 11u);
    EXPECT_EQ(recorded[1].value, 4); // the centre's column, and its row at the image's edge
    EXPECT_EQ(recorded[2].value, 0);
    EXPECT_EQ(recorded[3].value, 10); // from there to the farthest corner
    EXPECT_EQ(recorded[4].value, 2);
}

TEST_F(RadialBlur, CornersAreNotBlack) {
    // The samples on both sides of a corner lie outside.
    const Picture gray{kGrayMode, 300, 300, {Plane(90000, 200)}};
    EXPECT_EQ(Filter(kRadialBlur, gray, {{"spin", "15"}}).planes, gray.planes);
}

TEST_F(RadialBlur, WithoutASelectionTheCenterIsTheImages) {
    enum { kBest = 7773, kSelection = 7781 };
    FilterWithDialog(kRadialBlur, Picture::Noise(kGrayMode, 9, 9), [](HWND dialog) {
        EXPECT_FALSE(person::Click(dialog, kSelection));
        EXPECT_TRUE(person::Click(dialog, kBest));
    });
    ASSERT_EQ(recorded.size(), 11u);
    EXPECT_EQ(recorded[9].value, 1);
    EXPECT_EQ(recorded[10].value, 4);
}

TEST_F(RadialBlur, TheDialOpensTheArc) {
    enum { kDial = 7774 };
    FilterWithDialog(kRadialBlur, Picture::Noise(kGrayMode, 9, 9), [](HWND dialog) {
        RECT item;
        const HWND dial = GetDlgItem(dialog, kDial);
        GetClientRect(dial, &item);
        const LONG middle = item.right / 2;
        EXPECT_TRUE(person::Drag(dial, {{middle + 30, middle}, {middle + 30, middle - 30}}));
    });
    ASSERT_EQ(recorded.size(), 11u);
    EXPECT_NEAR(recorded[0].value, 45, 2);
}
