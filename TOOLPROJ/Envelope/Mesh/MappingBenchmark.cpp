// A path of so many points, mapped through the host as after a drag of one of its envelope's points.
#include "Platform/Host/Application.h"
#include "TOOLPROJ/Envelope/Objects/Record.h"

#include <benchmark/benchmark.h>

namespace envelope {
namespace {

void MapPath(benchmark::State& state) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/Envelope.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    const auto at = [](int64_t i) {
        return DoublePairToFixed(
            {300 + 200 * std::sin(double(i) / 37), 300 + 250 * std::cos(double(i) / 53)});
    };
    Points points;
    for (int64_t i = 0; std::ssize(points) < state.range(0); i += 3)
        points.insert(points.end(), {at(i), at(i + 1), at(i + 2), at(i + 3)});
    std::vector<uint8_t> data;
    AppendPointList(data, points);
    const ObjectRef path = host->NewObject();
    host->SetObjectKind(kObjKindBezier, path);
    host->SetObjectPrivateData(path, data.data(), int32_t(data.size()));

    const FixedRect frame = BoundsOf(points);
    const Grid grid{int32_t(state.range(1)), int32_t(state.range(1))};
    const Points mesh = MakeDefaultMesh(kStyleWarp, frame, grid);
    Envelope envelope{kStyleWarp, grid, frame, frame, mesh, mesh};
    envelope.outline[1].v -= 40 * kFixedOne;
    while (state.KeepRunning()) AttachEnvelope(path, envelope);
}
BENCHMARK(MapPath)
    ->ArgsProduct({{10'000, 100'000}, {1, 2, 30}})
    ->ArgNames({"points", "rows"})
    ->Unit(benchmark::kMillisecond);

} // namespace
} // namespace envelope
