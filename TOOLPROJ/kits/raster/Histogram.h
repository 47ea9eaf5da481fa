// How often each level occurs in a channel, and what that says about it. Reset a record, add rectangles to
// it, then compute the statistics once.
#pragma once

#include <cstdint>

struct HistogramStats {
    double spread;        // 1.5 times the 193rd smallest less the 65th smallest of the counts
    double mean;          // the sum of all levels until the statistics are computed
    double stdDev;        // of the levels
    double halfCountBins; // the number of the fullest levels, less one, that hold half of the pixels
    int32_t pixelCount;
    uint8_t peakLevel; // the level with the most pixels, the lowest of several
    int32_t bins[256];
    int32_t displayScale; // a count that most levels stay below, for drawing them
};

void ResetHistogram(HistogramStats* stats);
void AddRowsToHistogram(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                        int32_t sourceStep, HistogramStats* stats);
void ComputeHistogramStats(HistogramStats* stats);
