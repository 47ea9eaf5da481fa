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
