// The input method. What it composes stands in the text from the first letter on, and is one step of undo.
#include "Core/API/TextEvents.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>

namespace {
struct Composed {
    int32_t start = 0, end = 0;
};

void Start(int32_t& base) {
    ChangeEditedText("Typing", [](TextRecord& text) { DeleteSelectedText(&text); });
    base = hostGlobals->currentView->text ? hostGlobals->currentView->text->selectionStart : 0;
    State<Composed>() = {base, base};
}

// Ranges of the text give way to ranges of the input method's string.
void Update(const CompositionParams& params) {
    Composed& composed = State<Composed>();
    TextRecord& text = *hostGlobals->currentView->text;
    const int32_t length = text.length;
    const InputRangeList* list = params.text ? params.replacements : nullptr;
    for (int16_t i = 0; list && i + 1 < list->count; i += 2) {
        const InputRange &old = list->ranges[i], &with = list->ranges[i + 1];
        const int32_t start = params.base + old.start, end = params.base + old.end;
        if (start != text.selectionStart || end != text.selectionEnd) SetTextSelection(start, end, &text);
        InsertText(params.text + with.start, with.end - with.start, &text);
    }
    composed.end += text.length - length;
    text.selectionStart = text.selectionEnd = std::clamp(params.base + params.caret, 0, text.length);
    RelayoutTextFrom(&text, 0); // it stays in this frame until it is finished
    StoreMoreTyped();
}

void Finish(const CompositionFinishParams& params) {
    EndComposition();
    MoveCaret(params.base + params.length, false);
    RefreshTextFlow();
    TellSpeller(kTextKeyComposed, 0, 0);
}
} // namespace

bool TakeComposition(uint32_t message, void* params) {
    auto* const numbers = static_cast<int32_t*>(params);
    if (message == kMsgCompositionStart)
        Start(*numbers);
    else if (message == kMsgCompositionUpdate)
        Update(*static_cast<CompositionParams*>(params));
    else if (message == kMsgCompositionFinish)
        Finish(*static_cast<CompositionFinishParams*>(params));
    else if (message == kMsgCompositionFont)
        *static_cast<CompositionFontParams*>(params) = {TypingStyle(*hostGlobals->currentView->text).font, 1};
    else if (message == kMsgCompositionQuery)
        *static_cast<int16_t*>(params) = 1;
    else if (message == kMsgSelectByteRange)
        SetTextSelection(std::min(numbers[0], numbers[1]), std::max(numbers[0], numbers[1]), nullptr);
    else
        return false;
    return true;
}

std::pair<int32_t, int32_t> ComposedRange() {
    return {State<Composed>().start, State<Composed>().end};
}

void EndComposition() {
    State<Composed>() = {};
}
