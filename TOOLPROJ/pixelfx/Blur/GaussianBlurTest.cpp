#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <numeric>

namespace {
constexpr int32_t kGaussianBlur = 16020;
class GaussianBlur : public FilterTest {};
} // namespace

TEST_F(GaussianBlur, SpreadsAPointEvenly) {
    constexpr int kSide = 41;
    Picture point{kGrayMode, kSide, kSide, {Plane(kSide * kSide)}};
    point.planes[0][kSide * (kSide / 2) + kSide / 2] = 255;
    const Plane blurred = Filter(kGaussianBlur, point, {{"radius", "1.5"}}).planes[0];
    const auto at = [&](int row, int column) {
        return blurred[size_t((kSide / 2 + row) * kSide + kSide / 2 + column)];
    };
    for (int away = 1; away < 4; ++away) {
        EXPECT_LT(at(0, away), at(0, away - 1));
        for (const auto& [row, column] : {std::pair{0, -away}, {away, 0}, {-away, 0}})
            EXPECT_EQ(at(row, column), at(0, away));
    }
    EXPECT_NEAR(std::accumulate(blurred.begin(), blurred.end(), 0), 255, 40); // each pixel is rounded
    EXPECT_EQ(at(0, 15), 0);
}

TEST_F(GaussianBlur, EdgesGoOnAndTransparencyIsBlurredToo) {
    constexpr int kHeight = 20, kWidth = 30;
    Picture picture{kRgbMode, kHeight, kWidth, std::vector<Plane>(4, Plane(kHeight * kWidth, 90))};
    for (int row = 0; row < kHeight; ++row)
        for (int column = 0; column < kWidth; ++column)
            picture.planes[3][size_t(row * kWidth + column)] = column < 15 ? 200 : 220;
    const Picture blurred = Filter(kGaussianBlur, picture, {{"radius", "250"}});
    EXPECT_EQ(blurred.planes[0], picture.planes[0]);
    EXPECT_NEAR(blurred.planes[3][15], 210, 1);
}

TEST_F(GaussianBlur, TheSliderGivesSmallRadiiMoreRoom) {
    enum { kSlider = 100, kRadius = 101 };
    const Picture gray{kGrayMode, 1, 1, {{100}}};
    FilterWithDialog(kGaussianBlur, gray, [&](HWND dialog) {
        const auto positionFor = [&](const char* radius) {
            EXPECT_TRUE(person::TypeInto(dialog, kRadius, radius));
            return host->GetDialogItemValue(dialog, kSlider);
        };
        EXPECT_NEAR(positionFor("10"), 0.3, 0.01);
        EXPECT_NEAR(positionFor("60"), 0.6, 0.01);
        EXPECT_NEAR(positionFor("250"), 1, 0.01);
        EXPECT_TRUE(person::Drag(GetDlgItem(dialog, kSlider), {{50, 5}, {-100, 5}}));
        EXPECT_EQ(host->GetDialogItemValue(dialog, kRadius), 0.1);
        EXPECT_TRUE(person::Drag(GetDlgItem(dialog, kSlider), {{50, 5}, {1000, 5}}));
        EXPECT_EQ(host->GetDialogItemValue(dialog, kRadius), 250);
        positionFor("12.3");
    });
    ASSERT_EQ(recorded.size(), 1u);
    EXPECT_EQ(recorded[0].value, 123);
}
