// Writing pages with very many objects. Time per object must not grow with their number.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {
ObjectRef AddLine(int64_t number) {
    const ObjectRef object = host->NewObject();
    host->SetObjectKind(kObjKindLine, object);
    const Fixed at = Fixed(number % 500) * kFixedOne;
    const FixedRect frame{at, 0, 0, at};
    host->SetObjectFrame(object, &frame);
    host->InsertObject(object);
    return object;
}

template <bool kInGroups> void Write(benchmark::State& state) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/DXF.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    for (int64_t i = 0; i < state.range(0); ++i) {
        const ObjectRef line = AddLine(i);
        if (!kInGroups) continue;
        const ObjectRef group = host->NewGroupObject();
        hostGlobals->hostServices->groups->InsertGroupMember(group, line, -1);
        host->InsertObject(group);
    }
    const std::string path = std::filesystem::temp_directory_path() / "benchmark.dxf";
    for (auto _ : state)
        if (!SaveFile(path, kExportPage, "lines=asLines").Succeeded()) state.SkipWithError("not written");
    state.SetItemsProcessed(state.iterations() * state.range(0));
    std::filesystem::remove(path);
}

BENCHMARK(Write<false>)
    ->Name("Lines")
    ->RangeMultiplier(10)
    ->Range(1000, 100000)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(Write<true>)
    ->Name("Groups")
    ->RangeMultiplier(10)
    ->Range(1000, 100000)
    ->Unit(benchmark::kMillisecond);
} // namespace
