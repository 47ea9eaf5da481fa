// A page of dimensions of all kinds, drawn to pixels.
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"
#include "Program/Scenes/Player.h"

#include <benchmark/benchmark.h>
#include <vector>

namespace {

constexpr char kOneOfEach[] = "polygon 20,120 180,120 180,20 20,120\n oval 100,100 160,160\n"
                              "tool measure:1\n answer \"Text display\"=Aligned\n options\n"
                              "click 20,120\n click 180,120\n click 100,150\n"
                              "tool measure:7\n click 20,120\n click 180,20\n click 80,40\n"
                              "tool measure:12\n click 50,120\n click 100,70\n click 110,95\n"
                              "tool measure:14\n click 130,160\n click 190,170\n"
                              "tool measure:15\n click 130,160\n click 190,130\n select none";

void DrawDimensions(benchmark::State& state) {
    constexpr int kKinds = 5, kShapes = 2;
    Application application;
    application.LoadModules({MODULE_FOLDER "/measure.ZVT"});
    Player().Play(kOneOfEach, "benchmark");
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    std::vector<ObjectRef> objects;
    for (int i = 0; i < state.range(0); ++i) {
        objects.push_back(host->DuplicateObject(pages.GetNthLayerObject({1}, kShapes + 1 + i % kKinds)));
        host->InsertObject(objects.back());
        host->OffsetObject(objects.back(), i * 37 % 400 * kFixedOne, i * 53 % 600 * kFixedOne);
    }
    while (state.KeepRunning())
        Picture({0, 0, 792 * kFixedOne, 612 * kFixedOne}, 1, 0xffffff, [&] {
            for (const ObjectRef object : objects) host->DrawObject(object);
        });
}
BENCHMARK(DrawDimensions)->Arg(1000)->Arg(4000)->Arg(16000)->Unit(benchmark::kMillisecond);

} // namespace
