// A page of 2,000 shapes as a site in both layouts, and as a PNG file.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <random>
#include <unistd.h>

namespace {
// The argument is the shapes' size: those of 8 points stand apart, larger ones overlap.
void Export(benchmark::State& state, const char* name, const char* options) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/webpage.ZVT", MODULE_FOLDER "/rasterio.ZVT",
                             MODULE_FOLDER "/hotlinks.ZVT", MODULE_FOLDER "/combine.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    std::mt19937 random;
    for (int i = 0; i < 2000; ++i) {
        const Fixed top = (10 + i / 40 * 15) << 16, left = (5 + i % 40 * 15) << 16,
                    size = Fixed(state.range(0)) << 16;
        const FixedRect frame{top, left, top + size, left + size};
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(i % 2 ? kObjKindOval : kObjKindRect, object);
        host->SetObjectFrame(object, &frame);
        ColorSpec color;
        host->MakeColorFromRGB({uint16_t(random()), uint16_t(random()), uint16_t(random())}, &color);
        host->SetObjectFill(object, kFillColor, &color, sizeof color, nullptr);
    }
    const auto folder = std::filesystem::temp_directory_path() / ("benchmark" + std::to_string(getpid()));
    SetScriptOptions("", options);
    for (auto _ : state) {
        state.PauseTiming();
        std::filesystem::remove_all(folder);
        std::filesystem::create_directory(folder);
        state.ResumeTiming();
        if (!SaveFile(folder / name, kExportPage, "").Succeeded()) state.SkipWithError("not written");
    }
    std::filesystem::remove_all(folder);
}

void BothSizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(8)->Arg(30)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(Export, Png, "page.png", "reso=72")->Apply(BothSizes);
BENCHMARK_CAPTURE(Export, Table, "page.htm", "iExportMode=1")->Apply(BothSizes);
BENCHMARK_CAPTURE(Export, Css, "page.htm", "iExportMode=2")->Apply(BothSizes);
} // namespace
