#include "TOOLPROJ/brushwork/Select/Kernel.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

namespace {
constexpr uint32_t kWhole = 65536;
}

std::vector<uint32_t> MakeGaussianKernel(double radius) {
    constexpr size_t kMostWeights = 256;
    constexpr double kLeastShare = 0.0044;
    std::vector<double> weights{1};
    double sum = 1;
    while (weights.size() < kMostWeights) {
        const double weight = std::exp(-std::pow(double(weights.size()) / radius, 2) * (1 / std::sqrt(2.0)));
        if (weight / (sum + 2 * weight) < kLeastShare) break;
        weights.push_back(weight);
        sum += 2 * weight;
    }
    std::vector<uint32_t> kernel;
    for (const double weight : weights) kernel.push_back(uint32_t(weight / sum * kWhole + 0.5));
    return kernel;
}

WIDE_LOOPS void ConvolveRows(int32_t length, const uint8_t* source, int32_t sourceStep, uint8_t* destination,
                             int32_t destinationStep, const std::vector<uint32_t>& kernel) {
    constexpr size_t kLongestLine = 1024;
    const auto margin = int32_t(kernel.size()) - 1;
    std::array<uint8_t, kLongestLine> line;
    uint8_t* const run = line.data() + margin;
    for (int32_t i = -margin; i < length + margin; ++i) run[i] = source[ptrdiff_t(i) * sourceStep];

    std::array<uint32_t, kLongestLine> sums;
    for (int32_t i = 0; i < length; ++i) sums[size_t(i)] = kWhole / 2 + run[i] * kernel[0];
    for (int32_t distance = 1; distance <= margin; ++distance)
        for (int32_t i = 0; i < length; ++i)
            sums[size_t(i)] += uint32_t(run[i - distance] + run[i + distance]) * kernel[size_t(distance)];
    for (int32_t i = 0; i < length; ++i)
        destination[ptrdiff_t(i) * destinationStep] =
            uint8_t(std::min<uint32_t>(sums[size_t(i)] / kWhole, 255));
}
