// Laying texts out anew, and telling the module that owns their chain.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>

namespace {
struct AwaitedLayout {
    bool isDue = false;
};

constexpr int32_t kReachedEnd = -99; // TextLayoutRequest.line

// The lines of a text as it was laid out last.
struct StoredLines {
    int32_t count, lastStart, length;

    explicit StoredLines(const TextRecord& text)
        : count(text.lineCount), lastStart(count > 0 ? text.lineStarts[count - 1] : 0),
          length(count > 0 ? text.lineStarts[count] : 0) {}

    // A change has stopped short of the end when the last line has only moved along with its characters.
    int32_t LineToReport(const TextRecord& text) const {
        const int32_t shift = text.length - length;
        const bool hasMoved = shift != 0 && lastStart > 0 && StoredLines(text).lastStart == lastStart + shift;
        return hasMoved ? count : kReachedEnd;
    }
};

// The module that owns the chain moves text from or to the frames beside this one.
void TellChainOwner(TextRecord& text, int32_t line) {
    constexpr uint16_t kIsFull = 1, kHasRoom = 2;
    const int16_t owner = FindToolIndex(kToolCodeTextkit);
    if (owner == -1 || hostGlobals->textEditMode || !IsFlowedText(&text)) return;
    // Letters stay in their frames until all are changed; whoever changes them has them laid out again then.
    if (hostGlobals->applyingToObjects) {
        hostGlobals->objectsReflowNeeded = 1;
        return;
    }
    double height = 0;
    for (int32_t i = 0; i < text.lineCount; i++) height += double(text.lines[i].height) / kFixedOne;
    const bool isFull = height > GetTextFlowRecord(text.extension)->extent;
    TextLayoutState state{int16_t(text.lineCount - 1), text.frame};
    TextLayoutRequest request{&text, line, &state, isFull ? kIsFull : kHasRoom};
    CallTool(owner, text.extension, kMsgLayoutLinkedText, &request);
}
} // namespace

void RelayoutTextFrom(TextRecord* text, int32_t) {
    text = GivenOrEdited(text);
    if (!text) return;
    const bool isEdited = text == GivenOrEdited(nullptr);
    if (isEdited) InvalidateEditedText();
    if (isEdited) State<AwaitedLayout>().isDue = false;
    StoreLines(*text, *LayOut(*text));
    if (isEdited) InvalidateEditedText();
}

void RelayoutText(TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text) return;
    const StoredLines former(*text);
    RelayoutTextFrom(text, 0);
    TellChainOwner(*text, former.LineToReport(*text));
}

void LayOutLater() {
    State<AwaitedLayout>().isDue = true;
}

void LayOutIfDue() {
    if (State<AwaitedLayout>().isDue) RelayoutText(nullptr);
}

static void RecomposeTextObject(ObjectRef object) {
    RelayoutTextObject(object, 0);
}

void ChangeAndLayOut(TextRecord& text, const std::function<void(TextRecord&)>& change) {
    change(text);
    RelayoutText(&text);
}

void RelayoutScratchText(TextRecord* text) {
    StoreLines(*text, *LayOut(*text));
}

void RelayoutTextObject(ObjectRef object, uint32_t mask) {
    ChangeText(object, [&](TextRecord& text) {
        if (mask & kLayoutOfFrame) text.fitsWidth = GetObjectInfo(object, kInfoFirst) != 0;
    });
}

void BuildRelayout(TextProcs& procs) {
    procs.RelayoutText = RelayoutText;
    procs.RelayoutTextFrom = RelayoutTextFrom;
    procs.RelayoutScratchText = RelayoutScratchText;
    procs.RelayoutTextObject = RelayoutTextObject;
    procs.RecomposeTextObject = RecomposeTextObject;
    procs.RefitTextObject = RecomposeTextObject;
}
