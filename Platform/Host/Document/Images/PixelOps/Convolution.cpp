// Symmetric convolution along rows and columns.
//
// Sums are kept in floats, which hold them exactly: 255 x 65536 is below 2 to the 24th. So the result doesn't
// depend on the order of the additions, nor on how the work was divided.
#include "Platform/Host/Document/Images/PixelOps/PixelOps.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/WideLoops.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {
constexpr int32_t kMostWeights = 2048;
constexpr int32_t kUnit = 65536; // what all weights of a kernel add up to

void MakeGaussianWeights(double radius, int32_t* weights, int32_t* n) {
    // The falloff of the paint tools' feathered edges.
    const auto falloff = [=](int i) { return std::exp(-(i / radius) * (i / radius) * M_SQRT1_2); };
    double total = 1;
    int32_t count = 1;
    if (radius > 0) {
        double weight = falloff(1);
        while (count < kMostWeights && weight * kUnit >= 0.5 * (total + 2 * weight)) {
            total += 2 * weight;
            weight = falloff(++count);
        }
    }
    // Rounding the sums instead of the weights keeps the whole kernel at one unit, without a peak in its
    // middle.
    double sum = 0;
    int32_t given = 0;
    for (int32_t i = count - 1; i > 0; --i) {
        sum += falloff(i) / total * kUnit;
        weights[i] = int32_t(std::lround(sum)) - given;
        given += weights[i];
    }
    weights[0] = kUnit - 2 * given;
    *n = count;
}

constexpr int32_t kLanes = 32; // samples that are summed up together, in vector registers

// One block of outputs: `at(i)` gives the address of the samples i steps away from the middle ones.
template <class At>
inline __attribute__((always_inline)) void SumUp(const At& at, const float* weights, int32_t n,
                                                 uint8_t* out) {
    float sums[kLanes];
    const float* middle = at(0);
    for (int32_t x = 0; x < kLanes; ++x) sums[x] = middle[x] * weights[0];
    for (int32_t i = 1; i < n; ++i) {
        const float *before = at(-i), *after = at(i);
        const float weight = weights[i];
        for (int32_t x = 0; x < kLanes; ++x) sums[x] += (before[x] + after[x]) * weight;
    }
    for (int32_t x = 0; x < kLanes; ++x)
        out[x] = uint8_t(std::clamp(int32_t(sums[x] * (1.0f / kUnit) + 0.5f), 0, 255));
}

// The buffers of a thread; runs come by the million.
struct Scratch {
    std::vector<float> samples, weights;
    std::vector<uint8_t> out;

    static Scratch& Own() {
        static thread_local Scratch scratch;
        return scratch;
    }
};

int32_t RoundedUp(int32_t count) {
    return (count + kLanes - 1) / kLanes * kLanes;
}

WIDE_LOOPS void Convolve(int32_t count, const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep,
                         const float* weights, int32_t n) {
    if (count <= 0) return;
    Scratch& scratch = Scratch::Own();
    const int32_t margin = n - 1;
    scratch.samples.resize(size_t(RoundedUp(count) + 2 * margin));
    scratch.out.resize(size_t(RoundedUp(count)));
    float* samples = scratch.samples.data();
    const uint8_t* first = src - ptrdiff_t(margin) * srcStep;
    if (srcStep == 1) {
        for (int32_t x = 0; x < count + 2 * margin; ++x) samples[x] = first[x];
    } else {
        for (int32_t x = 0; x < count + 2 * margin; ++x) samples[x] = first[ptrdiff_t(x) * srcStep];
    }
    for (int32_t x = 0; x < count; x += kLanes)
        SumUp([=](int32_t i) { return samples + margin + x + i; }, weights, n, scratch.out.data() + x);
    if (dstStep == 1) {
        std::copy_n(scratch.out.data(), count, dst);
    } else {
        for (int32_t x = 0; x < count; ++x) dst[ptrdiff_t(x) * dstStep] = scratch.out[size_t(x)];
    }
}

void ConvolveRun(int32_t count, const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep,
                 const int32_t* weights, int32_t n) {
    std::vector<float>& converted = Scratch::Own().weights;
    converted.assign(weights, weights + n);
    Convolve(count, src, srcStep, dst, dstStep, converted.data(), n);
}

WIDE_LOOPS void ConvolveColumns(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                                uint8_t* dst, int32_t dstRowBytes, const int32_t* weights, int32_t n) {
    if (rows <= 0) return;
    Scratch& scratch = Scratch::Own();
    scratch.weights.assign(weights, weights + n);
    const int32_t margin = n - 1;
    scratch.samples.assign(size_t(rows + 2 * margin) * kLanes, 0);
    for (int32_t left = 0; left < columns; left += kLanes) {
        const int32_t width = std::min(kLanes, columns - left);
        float* samples = scratch.samples.data();
        for (int32_t row = -margin; row < rows + margin; ++row, samples += kLanes) {
            const uint8_t* from = src + ptrdiff_t(row) * srcRowBytes + left;
            for (int32_t x = 0; x < width; ++x) samples[x] = from[x];
        }
        samples = scratch.samples.data() + ptrdiff_t(margin) * kLanes;
        for (int32_t row = 0; row < rows; ++row, samples += kLanes) {
            uint8_t out[kLanes];
            SumUp([=](int32_t i) { return samples + ptrdiff_t(i) * kLanes; }, scratch.weights.data(), n, out);
            std::copy_n(out, width, dst + ptrdiff_t(row) * dstRowBytes + left);
        }
    }
}
} // namespace

void BuildConvolution(HostImageOps& ops) {
    ops.MakeGaussianWeights = MakeGaussianWeights;
    ops.ConvolveRun = ConvolveRun;
    ops.ConvolveColumns = ConvolveColumns;
}
