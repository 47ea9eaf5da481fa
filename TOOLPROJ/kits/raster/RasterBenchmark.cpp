#include "Platform/Host/Ground/Tables.h"
#include "TOOLPROJ/kits/raster/Bits.h"
#include "TOOLPROJ/kits/raster/Blend.h"
#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/kits/raster/Histogram.h"
#include "TOOLPROJ/kits/raster/Matte.h"
#include "TOOLPROJ/kits/raster/Rows.h"
#include "TOOLPROJ/kits/raster/Sampling.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {
constexpr int32_t kSide = 512;

std::vector<uint8_t> Noise(size_t size) {
    std::vector<uint8_t> bytes(size);
    uint32_t random = 1;
    for (auto& byte : bytes) byte = uint8_t((random = random * 1664525 + 1013904223) >> 24);
    return bytes;
}
const auto source = Noise(4 * kSide * kSide);
const auto mask = Noise(kSide * kSide);
auto destination = Noise(4 * kSide * kSide);
const auto table = Noise(768);

template <class Work> void Measure(const char* name, Work work) {
    benchmark::RegisterBenchmark(name, [work](benchmark::State& state) {
        for (auto _ : state) {
            work();
            benchmark::ClobberMemory();
        }
        state.SetItemsProcessed(state.iterations() * kSide * kSide);
    });
}

const bool registered = [] {
    const uint8_t* from = source.data();
    const uint8_t* weights = mask.data();
    uint8_t* to = destination.data();
    const uint8_t* paint = table.data();

    Measure("CopyRows one plane of three", [=] { CopyRows(kSide, kSide, from, 3 * kSide, 3, to, kSide, 1); });
    Measure("ApplyLookupTable", [=] { ApplyLookupTable(kSide, kSide, from, kSide, to, kSide, paint); });
    Measure("ConvertRgbRowsToGray",
            [=] { ConvertRgbRowsToGray(kSide, kSide, from, 3 * kSide, 3, 1, to, kSide); });
    Measure("DesaturateRgbRows", [=] { DesaturateRgbRows(kSide, kSide, from, 3 * kSide, to, 3 * kSide); });
    Measure("ComputeAlphaMeanRows",
            [=] { ComputeAlphaMeanRows(kSide, kSide, from, 4 * kSide, 4, 1, to, kSide); });
    Measure("BlendHueRowsMasked",
            [=] { BlendHueRowsMasked(kSide, kSide, from, 3 * kSide, weights, kSide, to, 3 * kSide, paint); });
    Measure("BlendColorRowsOpacity",
            [=] { BlendColorRowsOpacity(kSide, kSide, from, 3 * kSide, to, 3 * kSide, paint, 99); });
    Measure("BlendChromaHueRowsMasked", [=] {
        BlendChromaHueRowsMasked(kSide, kSide, from, 2 * kSide, weights, kSide, to, 2 * kSide, paint);
    });
    Measure("BlendHueRowsTableOpacity", [=] {
        BlendHueRowsTableOpacity(kSide, kSide, from, 3 * kSide, weights, kSide, to, 3 * kSide, paint, 99);
    });
    Measure("MatteRows", [=] { MatteRows(kSide, kSide, 3, from, 3 * kSide, weights, kSide, to, 3 * kSide); });
    Measure("UnmatteRows",
            [=] { UnmatteRows(kSide, kSide, 3, from, 3 * kSide, weights, kSide, to, 3 * kSide); });
    Measure("CompositePlaneRows", [=] {
        CompositePlaneRows(kSide, kSide, from, kSide, 1, weights, kSide, weights, kSide, to, kSide, 1, 77);
    });
    Measure("AddRowsToHistogram", [=] {
        static HistogramStats stats;
        AddRowsToHistogram(kSide, kSide, from, kSide, 1, &stats);
    });
    Measure("SampleBicubic", [=] {
        for (int32_t i = 0; i < kSide * kSide; ++i)
            to[i] = uint8_t(SampleBicubic(from + i, float(weights[i]) / 256, 0.3f, -0.6));
    });
    Measure("UnpackBitRows", [=] { UnpackBitRows(kSide, kSide, from, kSide / 8 + 1, to, kSide, 3); });
    Measure("PackBitRows", [=] { PackBitRows(kSide, kSide, from, kSide, to, kSide / 8); });
    Measure("CopyBitRows", [=] { CopyBitRows(kSide, kSide, from, kSide / 8 + 1, 3, to, kSide / 8 + 1, 5); });
    Measure("MaskSelectBitRows", [=] {
        MaskSelectBitRows(kSide, kSide, from, kSide / 8 + 1, 3, weights, kSide, from, kSide / 8 + 1, 1, to,
                          kSide / 8 + 1, 5);
    });
    Measure("DissolvePaintBitRows", [=] {
        DissolvePaintBitRows(kSide, kSide, weights, kSide, to, kSide / 8 + 1, 5, 0, 1234, 7, 9, from);
    });
    return true;
}();
} // namespace
