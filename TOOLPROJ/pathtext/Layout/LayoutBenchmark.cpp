// Laying a long text out on a long path, and typing into one.
#include "Core/API/CurveText.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Program/Scenes/Player.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <string>

namespace {

// A text in type of that size on a spiral of that many points. Answers the path.
ObjectRef BindToSpiral(int64_t characters, int64_t points, double size) {
    std::string scene = "fill none\npolygon";
    for (int64_t i = 0; i < points; ++i) {
        const double share = double(i) / double(points), radius = 280 - 150 * share, angle = 50 * share;
        scene += " " + std::to_string(300 + radius * std::sin(angle)) + "," +
                 std::to_string(400 - radius * std::cos(angle));
    }
    Player().Play(scene, "benchmark");
    const ObjectRef path = host->GetMember(kSelection, 0);
    TextStyle style{};
    style.SetSize(Fixed(size * kFixedOne));
    host->SetDefaultTextStyle(&style, kCharSize);
    std::string text;
    while (std::ssize(text) < characters) text += "some words";
    Player player;
    player.Play("text 0,0 \"" + text + "\"", "benchmark");
    BindTextParams params{host->GetMember(kSelection, 0), path, -1};
    host->CallTool(host->FindToolIndex(kToolCodePathtext), nullptr, kMsgBindTextToPath, &params);
    return path;
}

void LayOut(benchmark::State& state) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/pathtext.ZVT"});
    const ObjectRef path = BindToSpiral(state.range(0), state.range(1), 1);
    while (state.KeepRunning()) host->ReportObjectOperation(path, kOperationGeometry);
}
BENCHMARK(LayOut)->ArgsProduct({{1000, 4000, 16000}, {1000, 4000, 16000}})->Unit(benchmark::kMillisecond);

// A key with its redrawing, at the text's start (0) or end, with the path shown (0) or hidden.
void TypeKey(benchmark::State& state) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/pathtext.ZVT"});
    BindToSpiral(1000, 1000, 12);
    if (state.range(1)) Player().Play("context 304,116 \"Hide Path\"", "benchmark");
    Player().Play(std::string("double 304,116\nkey ") + (state.range(0) ? "end" : "home"), "benchmark");
    for (bool types = true; state.KeepRunning(); types = !types) {
        TrackerKey key{0, types ? int16_t('x') : int16_t(kKeyBackspace), 0, 0};
        if (!host->SendToolEvent(kMsgTrackerKey, &key)) state.SkipWithError("No text is edited.");
        host->RefreshDocumentViews(1);
    }
}
BENCHMARK(TypeKey)->ArgsProduct({{0, 1}, {0, 1}})->Unit(benchmark::kMillisecond);

} // namespace
