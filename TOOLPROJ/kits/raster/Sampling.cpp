#include "TOOLPROJ/kits/raster/Sampling.h"

#include <algorithm>

void FillRamp(int32_t count, uint8_t first, uint8_t last, uint8_t* out) {
    const int32_t range = last - first;
    const int32_t half = range < 0 ? -((count - 1) / 2) : (count - 1) / 2;
    for (int32_t i = 0; i < count; ++i) out[i] = uint8_t(first + (i * range + half) / (count - 1));
}

static double Inner(double s, double a) {
    return ((a + 2) * s - (a + 3)) * s * s + 1;
}
static double Outer(double s, double a) {
    return ((a * s - 5 * a) * s + 8 * a) * s - 4 * a;
}

// The neighbours' weights add up to 1, so only their differences from the second one count; that keeps an
// even area even, also when the result is cut.
CubicCurve::CubicCurve(double fraction, double slope)
    : isOnPixel(fraction == 0), before(Outer(1 + fraction, slope)), after(Inner(1 - fraction, slope)),
      last(Outer(2 - fraction, slope)) {}

double SampleBicubic(const uint8_t* block, const CubicCurve& across, const CubicCurve& down) {
    double column[4];
    for (int row = 0; row < 4; ++row) column[row] = across(block + 4 * row);
    const double value = down(column);
    return value > 0 ? std::min(value, 255.0) : 0; // what isn't a number gives 0 too
}

double SampleBicubic(const uint8_t* block, float fractionX, float fractionY, double slope) {
    return SampleBicubic(block, CubicCurve(fractionX, slope), CubicCurve(fractionY, slope));
}

void ShrinkRow(int32_t sourceCount, const uint8_t* source, int32_t sourceStep, int32_t destinationCount,
               uint8_t* destination, int32_t destinationStep) {
    // Each source pixel has destinationCount parts to give, each destination pixel room for sourceCount
    // parts.
    int32_t room = sourceCount;
    int32_t sum = 0;
    for (int32_t i = 0; i < sourceCount; ++i) {
        const int32_t value = *source;
        source += sourceStep;
        const int32_t parts = std::min(destinationCount, room);
        sum += value * parts;
        room -= parts;
        if (room == 0) {
            *destination = uint8_t(sum / sourceCount);
            destination += destinationStep;
            const int32_t rest = destinationCount - parts;
            sum = value * rest;
            room = sourceCount - rest;
        }
    }
}

double ComputeSchlickBias(double bias, double t) {
    return t / ((1 / bias - 2) * (1 - t) + 1);
}
