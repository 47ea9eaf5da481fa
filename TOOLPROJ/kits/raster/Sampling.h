// Values between and across pixels: ramps, a cubic sample, the shrinking of a row, the bias curve.
#pragma once

#include <cstdint>

// Runs evenly from first to last, both included; the count is at least 2.
void FillRamp(int32_t count, uint8_t first, uint8_t last, uint8_t* out);

// Cubic convolution between four neighbours: the value that lies a fraction of 0 to 1 behind the second one.
class CubicCurve {
public:
    CubicCurve(double fraction, double slope);
    template <class Value> double operator()(const Value* values) const {
        const double value = values[1];
        if (isOnPixel) return value;
        return value + before * (values[0] - value) + after * (values[2] - value) +
               last * (values[3] - value);
    }

private:
    bool isOnPixel;
    double before, after, last; // the weights of the first, third and fourth
};

// The value that lies the given fractions (0 to 1) right of column 1 and below row 1 of a block of 4 x 4
// pixels, by cubic convolution with the given slope; 0 to 255, not rounded.
double SampleBicubic(const uint8_t* block, float fractionX, float fractionY, double slope);
double SampleBicubic(const uint8_t* block, const CubicCurve& across, const CubicCurve& down);

// Averages the pixels of a row into fewer (1 to sourceCount); a pixel that two share counts for each by its
// part. The row may be shrunk in place.
void ShrinkRow(int32_t sourceCount, const uint8_t* source, int32_t sourceStep, int32_t destinationCount,
               uint8_t* destination, int32_t destinationStep);

// Bends a value of 0 to 1 up or down; a bias of 0.5 leaves it.
double ComputeSchlickBias(double bias, double t);
