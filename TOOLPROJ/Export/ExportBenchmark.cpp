// 100,000 objects in each format, beside DXF. For the memory run one at a time: peak_MB is the process's.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <sys/resource.h>

namespace {
void Write(benchmark::State& state, const char* name) {
    constexpr int kObjects = 100000;
    constexpr int16_t kKinds[] = {kObjKindLine, kObjKindRect, kObjKindOval};
    Application application;
    application.LoadModules({MODULE_FOLDER "/DXF.ZVT", MODULE_FOLDER "/Export.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    for (int i = 0; i < kObjects; ++i) {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(kKinds[i % state.range(0)], object);
        const Fixed top = i % 700 * kFixedOne, left = i % 530 * kFixedOne;
        const FixedRect frame{top, left, top + 20 * kFixedOne, left + 30 * kFixedOne};
        host->SetObjectFrame(object, &frame);
        host->InsertObject(object);
    }
    const std::string path = std::filesystem::temp_directory_path() / name;
    for (auto _ : state)
        if (!SaveFile(path).Succeeded()) state.SkipWithError("not written");
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak_MB"] = double(usage.ru_maxrss) / 1024;
    state.counters["file_MB"] = double(std::filesystem::file_size(path)) / (1 << 20);
    std::filesystem::remove(path);
}

// Lines alone, and lines, rectangles and ovals by turns.
#define FORMAT(extension)                                                                                    \
    BENCHMARK_CAPTURE(Write, extension, "benchmark." #extension)                                             \
        ->ArgName("kinds")                                                                                   \
        ->Arg(1)                                                                                             \
        ->Arg(3)                                                                                             \
        ->Unit(benchmark::kMillisecond)
FORMAT(dxf);
FORMAT(ai);
FORMAT(hgl);
FORMAT(wpg);
FORMAT(igs);
} // namespace
