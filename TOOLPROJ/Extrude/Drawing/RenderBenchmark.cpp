// Solids with many faces, through the host onto a surface: one turned profile, and a group of small boxes.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Record/Building.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace extrude {
namespace {
constexpr int kSide = 1000;
constexpr FixedRect kArea{100 * kFixedOne, 100 * kFixedOne, 900 * kFixedOne, 900 * kFixedOne};

void Draw(benchmark::State& state, Solid solid) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/Extrude.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    solid.header.light.direction = {1, 1, -1};
    const std::vector<uint8_t> record = WriteSolid(solid);
    const ObjectRef object = host->NewObject();
    host->SetObjectKind(kObjKindTool, object);
    host->SetObjectInfo(object, int32_t(FourCC("Extr")), kInfoOwner);
    host->SetObjectPrivateData(object, record.data(), int32_t(record.size()));
    const HDC context = NewSurfaceDC(std::make_shared<Surface>(kSide, kSide));
    SetAntialiasing(context, true);
    host->PushDrawingPort(context, 0, 1);
    while (state.KeepRunning()) host->DrawObject(object);
    host->PopDrawingPort(0);
    DeleteDC(context);
}

void DrawTurnedProfile(benchmark::State& state) {
    const int64_t sides = state.range(0) / kMostSteps;
    Contour circle;
    for (int64_t i = 0; i <= sides; ++i) {
        const double angle = Radians(kFullTurn * double(i) / double(sides));
        circle.push_back({ToFixed(500 + 300 * std::sin(angle)), ToFixed(500 + 300 * std::cos(angle))});
    }
    Draw(state, BuildRecordFromPoints(circle, {.axisDistance = 2, .steps = kMostSteps}));
}

void DrawGroup(benchmark::State& state) {
    constexpr int kFacesOfBox = 6;
    const auto across = int(std::sqrt(double(state.range(0)) / kFacesOfBox));
    const Fixed step = (kArea.right - kArea.left) / across, size = step * 3 / 4;
    Solid solid = NewExtrudedRecord(kArea);
    solid.header.view.size.z = ToPoints(size);
    for (Fixed v = kArea.top; v + step <= kArea.bottom; v += step)
        for (Fixed h = kArea.left; h + step <= kArea.right; h += step)
            AddCapturedPaths(solid, {{{v, h}, {v, h + size}, {v + size, h + size}, {v + size, h}, {v, h}}},
                             kArea);
    if (state.range(1)) solid.header.view.orientation = IdentityMatrix(); // all of one depth
    Draw(state, solid);
}

BENCHMARK(DrawTurnedProfile)
    ->Arg(3000)
    ->Arg(30000)
    ->Arg(300000)
    ->ArgName("faces")
    ->Unit(benchmark::kMillisecond);
BENCHMARK(DrawGroup)
    ->ArgsProduct({{3000, 30000, 300000}, {0, 1}})
    ->ArgNames({"faces", "level"})
    ->Unit(benchmark::kMillisecond);
} // namespace
} // namespace extrude
