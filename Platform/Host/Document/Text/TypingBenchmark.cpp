// Keys in a text that has many letters already. Their time must hardly grow with these.
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <benchmark/benchmark.h>

namespace {
TextRecord* NewEditedText() {
    BuildTables();
    NewDocumentOfKind(kDocumentIllustration);
    const ObjectRef object = NewObject();
    const FixedRect frame{0, 0, 100 * kFixedOne, 400 * kFixedOne};
    SetObjectKind(kObjKindText, object);
    SetObjectFrame(object, &frame);
    InsertObject(object);
    return hostGlobals->currentView->text;
}

// As the speller does with each word that it doesn't know, which has a run of its own then.
void TypeMarkedWord(TextRecord* text) {
    TextStyle mark{};
    mark.flags = kTextMisspelled;
    InsertText("Hafen", 5, text);
    SetTextSelection(text->length - 5, text->length, text);
    SetTextStyle(kApplySetFlags, &mark, 0, text);
    SetTextSelection(text->length, text->length, text);
    SetTextStyle(kApplyClearFlags, &mark, 0, text);
    InsertText(" ", 1, text);
}

void TypeMarkedWords(benchmark::State& state) {
    TextRecord* const text = NewEditedText();
    for (int64_t word = 0; word < state.range(0); word++) TypeMarkedWord(text);
    for (auto _ : state) TypeMarkedWord(text);
    ResetHostState();
}

void Type(benchmark::State& state, bool growsWithLine, bool hasParagraphs, double place) {
    TextRecord* const text = NewEditedText();
    text->fitsWidth = growsWithLine;
    std::string characters;
    for (int word = 1; int64_t(characters.size()) < state.range(0); word++)
        characters += hasParagraphs && word % 60 == 0 ? "harbour\r" : "harbour ";
    SetTextRecordText(text, characters.data(), int32_t(characters.size()));
    const auto position = int32_t(place * text->length);
    SetTextSelection(position, position, text);
    for (auto _ : state) TypeTextKey(text, text->length % 8 ? 'a' : ' ');
    ResetHostState();
}
} // namespace

BENCHMARK(TypeMarkedWords)->Arg(500)->Arg(8000)->Iterations(3000);
BENCHMARK_CAPTURE(Type, AtTheEndOfAFrame, false, true, 1)->Arg(3000)->Arg(48000)->Iterations(3000);
BENCHMARK_CAPTURE(Type, InTheMiddleOfAFrame, false, true, 0.5)->Arg(3000)->Arg(48000)->Iterations(3000);
BENCHMARK_CAPTURE(Type, AtTheEndOfALine, true, false, 1)->Arg(3000)->Arg(48000)->Iterations(3000);
