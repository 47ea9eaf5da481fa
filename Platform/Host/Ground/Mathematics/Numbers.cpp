#include "Platform/Host/Ground/Mathematics/Arithmetic.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"

#include <cstdlib>

// The quotient in units of 1 / 2^bits, a half rounded away from 0.
static int32_t Divide(int32_t dividend, int32_t divisor, int bits) {
    if (divisor == 0) return dividend == 0 ? 0 : dividend > 0 ? INT32_MAX : INT32_MIN;
    const int64_t scaled = int64_t(dividend) * (int64_t(1) << bits);
    const int64_t half = std::abs(int64_t(divisor)) / 2;
    return Saturate((scaled + (scaled < 0 ? -half : half)) / divisor);
}

static int32_t Multiply(int32_t first, int32_t second, int bits) {
    return Saturate((int64_t(first) * second + (int64_t(1) << (bits - 1))) >> bits);
}

static Fixed MultiplyFixed(Fixed first, Fixed second) {
    return Multiply(first, second, 16);
}

Fixed DivideFixed(Fixed dividend, Fixed divisor) {
    return Divide(dividend, divisor, 16);
}

int16_t RoundFixed(Fixed value) {
    return int16_t(std::min((int64_t(value) + 0x8000) >> 16, int64_t(INT16_MAX)));
}

Fixed IntToFixed(int32_t value) {
    return Saturate(int64_t(value) * kFixedOne);
}

Fixed ConvertDoubleToFixed(double value) {
    return ToFixed(value);
}

namespace {
double ConvertFixedToDouble(Fixed value) {
    return FromFixed(value);
}

Fixed MakeFixedRatio(int16_t numerator, int16_t denominator) {
    return Divide(numerator, denominator, 16);
}

struct Ratio {
    int64_t numerator, denominator;
};

// How many steps from one ratio towards the next still fit into 16 bits.
int64_t StepsThatFit(Ratio from, Ratio step) {
    int64_t steps = INT64_MAX;
    if (step.numerator) steps = (INT16_MAX - from.numerator) / step.numerator;
    if (step.denominator) steps = std::min(steps, (INT16_MAX - from.denominator) / step.denominator);
    return steps;
}

// Walks along the continued fraction of the value until a ratio gives it back exactly.
void ConvertFixedToRatio(Fixed value, int16_t* numerator, int16_t* denominator) {
    const int64_t size = std::abs(int64_t(value));
    Ratio before{0, 1}, ratio{1, 0};
    for (int64_t rest = size, divisor = kFixedOne; divisor;) {
        const int64_t wanted = rest / divisor;
        const int64_t steps = std::min(wanted, StepsThatFit(before, ratio));
        // Fewer than half of the steps would lead away from the value, but a small one mustn't become 0.
        if (steps * 2 < wanted && ratio.numerator) break;
        const Ratio next{before.numerator + steps * ratio.numerator,
                         before.denominator + steps * ratio.denominator};
        before = ratio;
        ratio = next;
        if (steps < wanted || MakeFixedRatio(int16_t(ratio.numerator), int16_t(ratio.denominator)) == size)
            break;
        const int64_t remainder = rest % divisor;
        rest = divisor;
        divisor = remainder;
    }
    *numerator = int16_t(value < 0 ? -ratio.numerator : ratio.numerator);
    *denominator = int16_t(ratio.denominator);
}

Fraction ComputeFixedSine(Fixed angle) {
    return ToFixed(std::sin(FromFixed(angle)), kFractionOne);
}

Fraction ComputeFixedCosine(Fixed angle) {
    return ToFixed(std::cos(FromFixed(angle)), kFractionOne);
}

Fixed ComputeFixedArcTangent(Fixed horizontal, Fixed vertical) {
    return ToFixed(std::atan2(vertical, horizontal));
}
} // namespace

void BuildNumbers(MathematicsProcs& procs) {
    procs.MultiplyFixed = MultiplyFixed;
    procs.DivideFixed = DivideFixed;
    procs.RoundFixed = RoundFixed;
    procs.IntToFixed = IntToFixed;
    procs.ConvertDoubleToFixed = ConvertDoubleToFixed;
    procs.ConvertFixedToDouble = ConvertFixedToDouble;
    procs.MakeFixedRatio = MakeFixedRatio;
    procs.ConvertFixedToRatio = ConvertFixedToRatio;
    procs.ComputeFixedSine = ComputeFixedSine;
    procs.ComputeFixedCosine = ComputeFixedCosine;
    procs.ComputeFixedArcTangent = ComputeFixedArcTangent;
}
