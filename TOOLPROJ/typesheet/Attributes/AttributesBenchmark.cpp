// Gathering and applying over a text of very many runs, five in each paragraph, through the ruler bar and the
// palette. Time per run must not grow with their number.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <benchmark/benchmark.h>
#include <string>

namespace {
constexpr OwnerCode kTypesheet = FourCC("type");

class ManyRuns {
public:
    explicit ManyRuns(int32_t count) {
        application.LoadModules({MODULE_FOLDER "/typesheet.ZVT"});
        host->NewDocumentOfKind(kDocumentIllustration);
        const ObjectRef object = host->NewObject();
        const FixedRect frame{0, 0, 100 * kFixedOne, 500 * kFixedOne};
        host->SetObjectKind(kObjKindText, object);
        host->SetObjectFrame(object, &frame);
        host->InsertObject(object);
        TextRecord* const text = hostGlobals->currentView->text;
        // Doubled again and again, since giving each run its style would take longer than what is measured.
        host->InsertText("one two six ten end\r", 20, text);
        for (int32_t i = 0; i < 5; i++) {
            TextStyle style{};
            style.size = int16_t(2 + i);
            host->SetTextSelection(4 * i, 4 * i + 4, text);
            host->SetTextStyle(kCharSize, &style, 0, text);
        }
        while (text->length < 4 * count) {
            host->SetTextSelection(0, 4 * count - text->length, text);
            host->CopyTextSelection(text);
            host->SetTextSelection(text->length, text->length, text);
            host->PasteIntoTextRecord(text);
        }
        host->RelayoutText(text);
        host->SetTextSelection(0, text->length, text);
        ChooseMenuCommand(kTypesheet, 1);
        ChooseMenuCommand(kTypesheet, 53);
        host->SwapDocumentUpdateState(0); // drawing isn't measured
    }

    static void Press(WPARAM button) {
        SendMessageA(GetWindow(GetDlgItem(host->GetDocumentWindow(), 8), GW_CHILD), WM_COMMAND, button, 0);
    }

private:
    Application application;
};

void Gather(benchmark::State& state) {
    const ManyRuns text(int32_t(state.range(0)));
    for (auto _ : state) host->SendNotification(kNotifySelectionChanged, nullptr);
}

// Each is followed by gathering, as it is for the user.
void ApplyToCharacters(benchmark::State& state) {
    const ManyRuns text(int32_t(state.range(0)));
    for (auto _ : state) text.Press(1126); // all capitals, on and off
}

void ApplyToParagraphs(benchmark::State& state) {
    const ManyRuns text(int32_t(state.range(0)));
    WPARAM turn = 0;
    for (auto _ : state) text.Press(1113 + ++turn % 2); // left and centred
}

BENCHMARK(Gather)->Arg(200)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);
BENCHMARK(ApplyToCharacters)->Arg(200)->Arg(2000)->Arg(20000)->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK(ApplyToParagraphs)->Arg(200)->Arg(2000)->Arg(20000)->Iterations(20)->Unit(benchmark::kMillisecond);
} // namespace
