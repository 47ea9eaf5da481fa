// A story that flows through a chain, and a key that moves no line, by the number of frames.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"

#include <benchmark/benchmark.h>
#include <string>

namespace {

constexpr int kParagraphsPerFrame = 5;

class Chain {
public:
    explicit Chain(int64_t count) {
        application.LoadModules({MODULE_FOLDER "/textkit.ZVT"});
        host->NewDocumentOfKind(kDocumentIllustration);
        ObjectList* const list = host->NewObjectList();
        for (int64_t i = 0; i < count; i++) {
            constexpr FixedRect kFrame{0, 0, 300 * kFixedOne, 200 * kFixedOne};
            frames.push_back(host->NewObject());
            host->SetObjectKind(kObjKindText, frames.back());
            host->SetObjectFrame(frames.back(), &kFrame);
            host->AddToObjectList(list, frames.back());
            for (int paragraph = 0; paragraph < kParagraphsPerFrame; paragraph++)
                story +=
                    "A quiet tide carries letters from the harbour to the island, where the keepers of the "
                    "lighthouse read them aloud.\r";
        }
        host->CallTool(host->FindToolIndex(kToolCodeTextkit), nullptr, kMsgLinkFrameCommand, list);
        host->DisposeObjectList(list);
    }

    void Pour() const {
        host->InsertObject(frames.front());
        host->InsertText(story.data(), int32_t(story.size()), nullptr);
        host->RelayoutText(nullptr);
        host->DrawActiveText();
    }

    Application application;
    std::vector<ObjectRef> frames;
    std::string story;
};

void PourAStory(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        {
            const Chain chain(state.range(0));
            state.ResumeTiming();
            chain.Pour();
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}
BENCHMARK(PourAStory)->Arg(10)->Arg(100)->Iterations(20)->Unit(benchmark::kMillisecond);

// At the end of a paragraph in the middle of the chain: a letter, and a backspace.
void TypeAKey(benchmark::State& state) {
    const Chain chain(state.range(0));
    chain.Pour();
    host->InsertObject(chain.frames[chain.frames.size() / 2]);
    TextRecord* const text = hostGlobals->currentView->text;
    const int32_t end = host->FindParagraphEnd(text, text->length / 2, text->length);
    host->SetTextSelection(end, end, nullptr);
    for (auto _ : state) {
        host->TypeTextKey(nullptr, 'i');
        host->TypeTextKey(nullptr, kKeyBackspace);
    }
    host->DrawActiveText();
}
BENCHMARK(TypeAKey)->Arg(10)->Arg(100)->Arg(400)->Unit(benchmark::kMicrosecond);

} // namespace
