#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>

namespace {
constexpr int32_t kGaussianBlur = 16020, kHighPass = 16530;
class HighPass : public FilterTest {};
} // namespace

TEST_F(HighPass, KeepsWhatTheBlurTakesAway) {
    const Picture noise = Picture::Noise(kRgbMode, 30, 40);
    const Picture blurred = Filter(kGaussianBlur, noise, {{"radius", "3.5"}});
    const Picture detail = Filter(kHighPass, noise, {{"radius", "3.5"}});
    for (size_t plane = 0; plane < 3; ++plane)
        for (size_t i = 0; i < noise.planes[plane].size(); ++i)
            ASSERT_EQ(detail.planes[plane][i],
                      std::clamp(noise.planes[plane][i] - blurred.planes[plane][i] + 128, 0, 255));
}
