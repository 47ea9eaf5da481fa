#include "TOOLPROJ/kits/raster/Sampling.h"

#include <algorithm>

void FillRamp(int32_t count, uint8_t first, uint8_t last, uint8_t* out) {
    const int32_t range = last - first;
    const int32_t half = range < 0 ? -((count - 1) / 2) : (count - 1) / 2;
    for (int32_t i = 0; i < count; ++i) out[i] = uint8_t(first + (i * range + half) / (count - 1));
}

namespace {
// The value that lies a fraction behind the second of four neighbours. The neighbours' weights add up to 1,
// so only their differences from the second one count; that keeps an even area even, also when the result is
// cut.
class CubicCurve {
public:
    CubicCurve(double fraction, double slope)
        : before(Outer(1 + fraction, slope)), after(Inner(1 - fraction, slope)),
          last(Outer(2 - fraction, slope)) {}

    template <class Value> double operator()(const Value* values) const {
        const double value = values[1];
        return value + before * (values[0] - value) + after * (values[2] - value) +
               last * (values[3] - value);
    }

private:
    static double Inner(double s, double a) { return ((a + 2) * s - (a + 3)) * s * s + 1; }
    static double Outer(double s, double a) { return ((a * s - 5 * a) * s + 8 * a) * s - 4 * a; }

    double before, after, last; // the weights of the first, third and fourth
};
} // namespace

double SampleBicubic(const uint8_t* block, float fractionX, float fractionY, double slope) {
    if (fractionX == 0 && fractionY == 0) return block[5];

    const CubicCurve across(fractionX, slope);
    double value;
    if (fractionY == 0) {
        value = across(block + 4);
    } else {
        double column[4];
        for (int row = 0; row < 4; ++row)
            column[row] = fractionX == 0 ? block[4 * row + 1] : across(block + 4 * row);
        value = CubicCurve(fractionY, slope)(column);
    }
    return value > 0 ? std::min(value, 255.0) : 0; // what isn't a number gives 0 too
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
