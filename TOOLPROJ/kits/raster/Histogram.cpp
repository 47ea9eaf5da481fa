#include "TOOLPROJ/kits/raster/Histogram.h"

#include <algorithm>
#include <cmath>

void ResetHistogram(HistogramStats* stats) {
    std::ranges::fill(stats->bins, 0);
    stats->mean = 0;
    stats->stdDev = 0;
    stats->halfCountBins = 0;
    stats->pixelCount = 0;
    stats->displayScale = 0;
}

void AddRowsToHistogram(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                        int32_t sourceStep, HistogramStats* stats) {
    if (rows <= 0 || pixels <= 0) return;
    // Neighbours are often alike; counted in turns they needn't wait for each other.
    constexpr int kTurns = 4;
    int32_t counts[kTurns][256] = {};
    for (int32_t row = 0; row < rows; ++row) {
        const uint8_t* pixel = source;
        int32_t i = 0;
        for (; i + kTurns <= pixels; i += kTurns) {
            for (auto& count : counts) {
                ++count[*pixel];
                pixel += sourceStep;
            }
        }
        for (; i < pixels; ++i) {
            ++counts[0][*pixel];
            pixel += sourceStep;
        }
        source += sourceRowBytes;
    }
    for (int level = 0; level < 256; ++level) {
        const int32_t count = counts[0][level] + counts[1][level] + counts[2][level] + counts[3][level];
        stats->bins[level] += count;
        stats->mean += double(count) * level;
    }
    stats->pixelCount += rows * pixels;
}

void ComputeHistogramStats(HistogramStats* stats) {
    const int32_t(&bins)[256] = stats->bins;
    stats->peakLevel = uint8_t(std::ranges::max_element(bins) - bins);

    int32_t sorted[256];
    std::ranges::copy(bins, sorted);
    std::ranges::sort(sorted);

    int32_t fullest = 0;
    for (int64_t counted = sorted[255]; counted < stats->pixelCount / 2; counted += sorted[255 - fullest])
        ++fullest;
    stats->halfCountBins = fullest;

    const int32_t usual = sorted[230] ? sorted[230] : sorted[255];
    stats->displayScale = usual ? int32_t(int64_t(usual) * 10 / 9) : 1;
    stats->spread = (double(sorted[192]) - sorted[64]) * 1.5;

    if (stats->pixelCount == 0) return; // mean and deviation stay 0
    stats->mean /= stats->pixelCount;
    double squares = 0;
    for (int level = 0; level < 256; ++level)
        squares += bins[level] * (level - stats->mean) * (level - stats->mean);
    stats->stdDev = std::sqrt(squares / stats->pixelCount);
}
