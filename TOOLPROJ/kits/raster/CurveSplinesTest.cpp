#include "TOOLPROJ/kits/raster/CurveSplines.h"

#include <gtest/gtest.h>
#include <vector>

TEST(CurveSplines, PassThroughTheirPoints) {
    const std::vector<double> x = {0, 50, 120, 255}, y = {10, 200, 30, 90};
    double work[4], y2[4];
    for (const double slope : {1e30, 0.0, -2.5}) {
        ComputeSpline(4, x.data(), y.data(), work, slope, slope, y2);
        const auto at = [&](double t) { return EvaluateSpline(4, x.data(), y.data(), y2, t); };
        for (size_t i = 0; i < 4; ++i) EXPECT_NEAR(at(x[i]), y[i], 1e-9);
        constexpr double kStep = 1e-4;
        // No kink at an inner point, and the slopes asked for at the ends.
        EXPECT_NEAR((at(50 + kStep) - at(50)) / kStep, (at(50) - at(50 - kStep)) / kStep, 1e-3);
        if (slope < 1e30) {
            EXPECT_NEAR((at(kStep) - at(0)) / kStep, slope, 1e-3);
            EXPECT_NEAR((at(255) - at(255 - kStep)) / kStep, slope, 1e-3);
        } else {
            EXPECT_EQ(y2[0], 0);
            EXPECT_EQ(y2[3], 0);
        }
    }
    const double line[] = {10, 60, 130, 265};
    ComputeSpline(4, x.data(), line, work, 1e30, 1e30, y2);
    for (const double bend : y2) EXPECT_NEAR(bend, 0, 1e-12);
}

TEST(CurveSplines, SmoothingSolvesItsEquations) {
    constexpr int32_t kCount = 40;
    std::vector<float> weights(kCount), values(kCount), smoothed(kCount);
    for (int32_t i = 0; i < kCount; ++i) {
        weights[size_t(i)] = i % 5 == 0 ? 1 : 0.25f;
        values[size_t(i)] = float((i * 37) % 17);
    }
    const float lambda = 0.5f;
    SolveCurveSpline(weights.data(), values.data(), smoothed.data(), lambda, kCount);
    const auto bend = [&](int32_t i) { // the second difference around i
        if (i < 1 || i > kCount - 2) return 0.0f;
        const size_t at = size_t(i);
        return smoothed[at - 1] - 2 * smoothed[at] + smoothed[at + 1];
    };
    for (int32_t i = 0; i < kCount; ++i) {
        const size_t at = size_t(i);
        const float pull = weights[at] * (values[at] - smoothed[at]);
        EXPECT_NEAR(pull, lambda * (bend(i - 1) - 2 * bend(i) + bend(i + 1)), 1e-4) << i;
    }
    std::fill(weights.begin(), weights.end(), 1.0f);
    SolveCurveSpline(weights.data(), values.data(), smoothed.data(), 0, kCount);
    EXPECT_EQ(smoothed, values);
}
