#include "TOOLPROJ/brushwork/Select/Kernel.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace {
constexpr int32_t kFieldBits = 10;
constexpr uint32_t kFieldMask = (1 << kFieldBits) - 1;
constexpr size_t kLongestLine = 1024;
} // namespace

std::vector<double> MakeGaussianKernel(double radius) {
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
    for (double& weight : weights) weight /= sum;
    return weights;
}

KernelTables BuildKernelTables(const std::vector<double>& weights) {
    // The middle sample is added from both sides.
    const auto quarters = [&](size_t i, uint32_t sample) {
        const double weight = i >= weights.size() ? 0 : i == 0 ? weights[0] / 2 : weights[i];
        return uint32_t(weight * sample * 262144 + 32768) >> 16;
    };
    KernelTables kernel{int32_t(weights.size()), {}};
    for (size_t first = 0; first < weights.size(); first += 3) {
        std::array<uint32_t, 256>& table = kernel.tables.emplace_back();
        for (uint32_t sample = 1; sample < table.size(); ++sample)
            table[sample] = quarters(first, sample) | (quarters(first + 1, sample) + 1) << kFieldBits |
                            quarters(first + 2, sample) << 2 * kFieldBits;
    }
    return kernel;
}

void ConvolveRows(int32_t length, const uint8_t* source, int32_t sourceStep, uint8_t* destination,
                  int32_t destinationStep, const KernelTables& kernel) {
    // The last table may reach two samples further than the kernel, which count as 0.
    const int32_t margin = kernel.weightCount - 1;
    std::array<uint8_t, kLongestLine> line{};
    uint8_t* const run = line.data() + margin + 2;
    for (int32_t i = -margin; i <= length + margin; ++i) run[i] = source[ptrdiff_t(i) * sourceStep];

    std::array<uint32_t, kLongestLine> sums;
    std::fill_n(sums.begin(), length, 0);
    int32_t distance = 0;
    for (const auto& table : kernel.tables) {
        const uint8_t *before = run - distance, *after = run + distance;
        uint32_t left = (table[before[-2]] >> kFieldBits) + table[before[-1]];
        uint32_t right = (table[after[0]] << kFieldBits) + table[after[1]];
        for (int32_t i = 0; i < length; ++i) {
            left = (left >> kFieldBits) + table[before[i]];
            right = (right << kFieldBits) + table[after[i + 2]];
            sums[size_t(i)] += (left & kFieldMask) + (right >> 2 * kFieldBits & kFieldMask);
        }
        distance += 3;
    }
    for (int32_t i = 0; i < length; ++i)
        destination[ptrdiff_t(i) * destinationStep] = uint8_t(std::min<uint32_t>(sums[size_t(i)] >> 2, 255));
}
