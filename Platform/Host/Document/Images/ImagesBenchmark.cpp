// How fast a 24-megapixel picture passes through the host. Run it from a release build.
#include "Core/API/PixelOps.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Document/Images/Filters/FilterRun.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <benchmark/benchmark.h>
#include <cstring>

namespace {
constexpr int32_t kHeight = 4000, kWidth = 6000;

ImageRef MakePicture() {
    if (!hostGlobals->hostServices) BuildTables();
    ImageRef image;
    NewImageDoc(kRgbMode, kHeight, kWidth, false, &image);
    std::vector<uint8_t> pixels(size_t(kHeight) * kWidth);
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = uint8_t(i * 7 + i / kWidth);
    for (int32_t i = 0; i < 3; ++i)
        FindChannel(image->channels[i].channel)->Write({0, 0, kHeight, kWidth}, pixels.data(), kWidth, 1);
    return image;
}

void Invert(const ShortRect* band, FilterRecord* record, void*) {
    const int32_t columns = band->right - band->left;
    for (int32_t y = band->top; y < band->bottom; ++y) {
        const uint8_t* from = record->inData + ptrdiff_t(y - record->inRect.top) * record->inRowBytes;
        uint8_t* to = record->outData + ptrdiff_t(y - record->outRect.top) * record->outRowBytes;
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) to[x] = uint8_t(255 - from[x]);
    }
}

void InvertEntry(int16_t selector, FilterRecord* record, void**, Status* result) {
    if (selector == kFilterSelectorStart) *result = record->hostProc->SetFilterProc(InvertEntry);
    if (selector == kFilterSelectorBeginRect) record->outLoPlane = record->outHiPlane = 0;
    if (selector != kFilterSelectorProcessRect) return;
    record->inRect = record->outRect = record->hostProc->workRect;
    record->inLoPlane = record->inHiPlane = record->outLoPlane;
    *result = record->advanceState();
    ShortRect bands[kMostBands];
    const int32_t count = record->hostProc->bandCount, rows = record->outRect.bottom - record->outRect.top;
    for (int32_t i = 0; i < count; ++i) {
        bands[i] = record->outRect;
        bands[i].top = int16_t(record->outRect.top + rows * i / count);
        bands[i].bottom = int16_t(record->outRect.top + rows * (i + 1) / count);
    }
    record->hostProc->RunBands(int16_t(count), bands, Invert, nullptr);
    record->outLoPlane = ++record->outHiPlane;
    if (record->outLoPlane == record->planes) record->outRect = {};
}

void FilterPicture(benchmark::State& state) {
    const ImageRef image = MakePicture();
    const DocumentRef document = OpenPaintDocument(image);
    FilterSetup setup;
    setup.entry = InvertEntry;
    for (auto _ : state) FilterRun(document, setup).Run();
    state.SetBytesProcessed(state.iterations() * 3 * int64_t(kHeight) * kWidth);
}

// What the filter can't be faster than: reading and writing as much memory on all cores.
void CopyMemory(benchmark::State& state) {
    std::vector<uint8_t> from(3 * size_t(kHeight) * kWidth, 1), to(from.size());
    const size_t part = from.size() / 64;
    for (auto _ : state)
        ParallelFor(64,
                    [&](int32_t i) { std::memcpy(&to[size_t(i) * part], &from[size_t(i) * part], part); });
    state.SetBytesProcessed(state.iterations() * int64_t(from.size()));
}

void ReadInterleaved(benchmark::State& state) {
    const ImageRef image = MakePicture();
    std::vector<uint8_t> pixels(3 * size_t(kHeight) * kWidth);
    const PixelRect whole = {0, 0, kHeight, kWidth};
    for (auto _ : state)
        for (int32_t i = 0; i < 3; ++i)
            hostGlobals->hostServices->channels->ReadChannelRect(image->channels[i].channel, &whole,
                                                                 &pixels[size_t(i)], 3 * kWidth, 3);
    state.SetBytesProcessed(state.iterations() * int64_t(pixels.size()));
}

void BlurColumns(benchmark::State& state) {
    MakePicture();
    int32_t weights[2048], n;
    const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
    ops.MakeGaussianWeights(double(state.range(0)), weights, &n);
    const int32_t rows = 1024 + 2 * n;
    std::vector<uint8_t> from(size_t(rows) * 1024), to(1024 * 1024);
    for (auto _ : state)
        ops.ConvolveColumns(1024, 1024, &from[size_t(n) * 1024], 1024, to.data(), 1024, weights, n);
    state.SetBytesProcessed(state.iterations() * 1024 * 1024);
}

void Overlay(benchmark::State& state) {
    MakePicture();
    std::vector<uint8_t> from(1 << 20), coverage(1 << 20, 100);
    for (auto _ : state)
        hostGlobals->hostServices->imageOps->PaintRowsOverlay(1024, 1024, from.data(), 1024, coverage.data(),
                                                              1024, from.data(), 1024, 70);
    state.SetBytesProcessed(state.iterations() * (1 << 20));
}
} // namespace

BENCHMARK(FilterPicture)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(CopyMemory)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ReadInterleaved)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(BlurColumns)->Arg(1)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Overlay)->Unit(benchmark::kMillisecond)->UseRealTime();
