// Following and transforming many selected objects, with both palettes open. The time for each object must
// not grow with their number.
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <benchmark/benchmark.h>

namespace {
class ManyObjects {
public:
    explicit ManyObjects(int32_t count) {
        application.LoadModules({MODULE_FOLDER "/transformpanel.ZVT", MODULE_FOLDER "/objectpanel.ZVT"});
        host->NewDocumentOfKind(kDocumentIllustration);
        for (int32_t i = 0; i < count; ++i) {
            FixedRect frame{0, 0, 4 * kFixedOne, 3 * kFixedOne};
            host->OffsetFixedRect(&frame, i % 100 * 5 * kFixedOne, i / 100 * 5 * kFixedOne);
            objects.push_back(host->NewObject());
            host->SetObjectKind(kObjKindRect, objects.back());
            host->SetObjectFrame(objects.back(), &frame);
        }
        ChooseMenuCommand(FourCC("Xfrm"), 1);
        ChooseMenuCommand(FourCC("ObjM"), 4);
        host->SwapDocumentUpdateState(0); // drawing isn't measured
        SelectObjects(objects);
    }

    static void Type(int32_t field, const char* value) {
        const HWND control = GetDlgItem(host->FindPaletteWindow(FourCC("Xfrm"), 0), field);
        SetFocus(control);
        SendMessageA(control, EM_SETSEL, 0, -1);
        for (; *value; ++value) SendMessageA(control, WM_CHAR, WPARAM(*value), 0);
        SendMessageA(control, WM_KEYDOWN, VK_RETURN, 0);
    }

    Application application;
    std::vector<ObjectRef> objects;
};

void Follow(benchmark::State& state) {
    const ManyObjects many(int32_t(state.range(0)));
    for (auto _ : state) SelectObjects(many.objects);
}

void Transform(benchmark::State& state, int32_t field, const char* there, const char* back) {
    const ManyObjects many(int32_t(state.range(0)));
    const EditStamp before = host->GetEditStamp();
    int turn = 0;
    for (auto _ : state) many.Type(field, turn++ % 2 ? back : there);
    if (host->GetEditStamp() == before) state.SkipWithError("nothing was transformed");
}

void Sizes(benchmark::internal::Benchmark* run) {
    run->Arg(1000)->Arg(10000)->Iterations(4)->Unit(benchmark::kMillisecond);
}

BENCHMARK(Follow)->Apply(Sizes);
BENCHMARK_CAPTURE(Transform, Move, 101, "1", "-1")->Apply(Sizes);
BENCHMARK_CAPTURE(Transform, Scale, 115, "200", "50")->Apply(Sizes);
BENCHMARK_CAPTURE(Transform, Turn, 119, "30", "-30")->Apply(Sizes);
} // namespace
