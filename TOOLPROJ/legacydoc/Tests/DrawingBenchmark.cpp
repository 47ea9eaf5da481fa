// One drawing of 30,000 objects, written and read as a version 3.5 file and as DXF. For the memory, run one
// benchmark at a time.
#include "Core/API/HostServices.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <sys/resource.h>

namespace {
// Lines, ovals and rectangles by turns.
void Draw() {
    constexpr int16_t kKinds[] = {kObjKindLine, kObjKindOval, kObjKindRect};
    host->NewDocumentOfKind(kDocumentIllustration);
    for (int i = 0; i < 30000; ++i) {
        const ObjectRef object = host->NewObject();
        const Fixed top = i / 200 * 4 * kFixedOne, left = i % 200 * 3 * kFixedOne;
        const FixedRect frame{top, left, top + 2 * kFixedOne, left + 2 * kFixedOne};
        host->SetObjectKind(kKinds[i % 3], object);
        host->SetObjectFrame(object, &frame);
    }
}

void Close() {
    CloseDocument(hostGlobals->hostServices->documents->GetCurrentDocument());
}

void Run(benchmark::State& state, const char* name, const char* options, bool reads) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/legacydoc.ZVT", MODULE_FOLDER "/DXF.ZVT"});
    const std::string path = std::filesystem::temp_directory_path() / name;
    Draw();
    bool isDone = SaveFile(path, kExportPage, options).Succeeded();
    if (reads) Close();
    for (auto _ : state) {
        isDone = isDone && (reads ? OpenFile(path) : SaveFile(path, kExportPage, options)).Succeeded();
        if (reads) Close();
    }
    if (!isDone) state.SkipWithError("failed");
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak_MB"] = double(usage.ru_maxrss) / 1024;
    std::filesystem::remove(path);
}

BENCHMARK_CAPTURE(Run, WriteZvs, "legacy-benchmark.zvs", "", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Run, WriteDxf, "legacy-benchmark.dxf", "lines=asLines", false)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Run, ReadZvs, "legacy-benchmark.zvs", "", true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Run, ReadDxf, "legacy-benchmark.dxf", "lines=asLines", true)->Unit(benchmark::kMillisecond);
} // namespace
