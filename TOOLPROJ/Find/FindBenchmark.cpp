// Change all over more and more text: in many texts, and in one.
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <benchmark/benchmark.h>

namespace {
constexpr char kSentences[] = "The cat sat on the mat, and nobody asked what it was waiting for. It rained. ";

void AddText(int64_t repeats) {
    const ObjectRef object = host->NewObject();
    host->SetObjectKind(kObjKindText, object);
    const FixedRect frame{0, 0, 20 * kFixedOne, 500 * kFixedOne};
    host->SetObjectFrame(object, &frame);
    host->InsertObject(object);
    for (int64_t i = 0; i < repeats; ++i) host->InsertText(kSentences, sizeof kSentences - 1, nullptr);
    host->RelayoutText(nullptr);
    host->DrawActiveText();
}

void Hit(HWND palette, int32_t item) {
    const HWND control = host->GetDialogItemWindow(palette, item);
    SendMessageA(GetParent(control), WM_COMMAND, WPARAM(item), LPARAM(control.Number()));
}

// So many texts with so many matches in each.
void ChangeAll(benchmark::State& state) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/Find.ZVT"});
    host->ShowNotice = [](const char*, const char*) {};
    for (auto _ : state) {
        state.PauseTiming();
        const DocumentRef document = host->NewDocumentOfKind(kDocumentIllustration);
        for (int64_t i = 0; i < state.range(0); ++i) AddText(state.range(1));
        application.Send(FourCC("fndt"), kMsgRunMenuCommand, nullptr);
        const HWND palette = host->FindPaletteWindow(FourCC("fndt"), 0);
        for (const auto& [item, text] : {std::pair{1020, "cat"}, {1021, "tiger"}}) {
            const HWND field = host->GetDialogItemWindow(palette, item);
            SetWindowTextA(field, text);
        }
        const EditStamp before = host->GetEditStamp();
        state.ResumeTiming();
        Hit(palette, 1062);
        state.PauseTiming();
        if (before == host->GetEditStamp()) state.SkipWithError("nothing was changed");
        CloseDocument(document);
        state.ResumeTiming();
    }
}
BENCHMARK(ChangeAll)
    ->Args({100, 5})
    ->Args({1000, 5})
    ->Args({1, 10})
    ->Args({1, 100})
    ->Args({1, 1000})
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);
} // namespace
