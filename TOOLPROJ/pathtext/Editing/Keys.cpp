#include "Core/API/TextEvents.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr int16_t kExtendingKeys = kConstrainKey | 0x4;

void MoveToAdjacentObject(bool isForward) {
    const ObjectRef edited = ToolState().editedObject;
    if (MoveEditingTo(isForward ? NextChainObject(edited) : PreviousChainObject(edited)))
        PlaceCaret(isForward ? 0 : EditedText().Length());
}

int32_t IndexAfterKey(int32_t index, uint8_t key) {
    return key == kKeyHome   ? 0
           : key == kKeyEnd  ? EditedText().Length()
           : key == kKeyLeft ? index - 1
                             : index + 1;
}

void MoveCaret(uint8_t key) {
    const auto [first, end] = OwnSelection();
    const int32_t index = IndexAfterKey(first, key);
    if (first < end && (key == kKeyLeft || key == kKeyRight))
        PlaceCaret(key == kKeyLeft ? first : end);
    else if (index < 0 || index > EditedText().Length())
        MoveToAdjacentObject(index > 0);
    else
        PlaceCaret(index);
}

// Of a selection through the chain it is the end in the edited object that moves.
void ExtendSelectionByKey(uint8_t key) {
    const CurveEditState& edit = Edit();
    const int32_t length = EditedText().Length();
    if (const auto chain = edit.chainSelection) {
        const int32_t offset = ChainOffsetOf(ToolState().editedObject);
        const int32_t far = (chain->globalStart < offset ? chain->globalStart : chain->globalEnd) - offset;
        return SelectInChain(std::clamp(IndexAfterKey(edit.caretIndex, key), 0, length), far);
    }
    const int32_t index = IndexAfterKey(edit.selectionEnd < 0 ? edit.caretIndex : edit.selectionEnd, key);
    if (index >= 0 && index <= length && EditedText()[index].angle != kNotPlaced) ExtendSelectionTo(index);
}

void DeleteText(bool isForward) {
    if (SelectedRanges().empty()) {
        if (!isForward && Edit().caretIndex == 0) MoveToAdjacentObject(false);
        if (!ToolState().edit) return;
        ExtendSelectionTo(Edit().caretIndex + (isForward ? 1 : -1));
        if (Edit().selectionEnd < 0) return;
    }
    RecordEditStateUndo();
    DeleteSelection();
    if (!ToolState().edit) return;
    FinishInsertion(Edit().caretIndex);
    CheckSpellingAfterDeletion();
}

void InsertTypedCharacter(std::string_view bytes) {
    if (SelectedRanges().empty() && EditedText()[Edit().caretIndex].angle == kNotPlaced) return;
    RecordEditStateUndo();
    DeleteSelection();
    if (!ToolState().edit) return;
    const int32_t caret = Edit().caretIndex;
    FinishInsertion(caret + std::max(InsertRunText(EditedText(), caret, caret, bytes, TypingElement()), 0));
}

void Type(uint8_t key) {
    const std::string byte(1, char(key));
    if (const uint8_t lead = std::exchange(Edit().pendingLeadByte, 0))
        return InsertTypedCharacter(char(lead) + byte);
    const int16_t script = host->GetFontScript(TypingElement().style.font);
    if (script && host->GetScriptByteType(byte.data(), 0, script) != kSingleByte) {
        Edit().pendingLeadByte = key;
        return;
    }
    InsertTypedCharacter(byte);
    CheckSpellingAtCaret(key);
}
} // namespace

void HandleCurveTextKey(uint8_t key, int16_t modifiers) {
    constexpr uint8_t kIgnored[] = {6, 7, kKeyUp, kKeyDown};
    host->HideCursorWhileTyping();
    if (key == kKeyEscape) return FinishCurveTextEditing();
    const CurveChange change(kTextUndoTyping);
    if (key == kKeyHome || key == kKeyEnd || key == kKeyLeft || key == kKeyRight) {
        CheckSpellingAt(ToolState().editedObject, OwnSelection().first);
        Edit().typingStyle.reset();
        modifiers& kExtendingKeys ? ExtendSelectionByKey(key) : MoveCaret(key);
        SetKeyboardScriptFromCaret();
        host->SendNotification(kNotifyTextStyleApplied, nullptr);
    } else if (key == kKeyBackspace || key == kKeyDelete) {
        if (key == kKeyDelete || !(modifiers & kControlKey || host->IsDeletionBlocked()))
            DeleteText(key == kKeyDelete);
    } else if (!std::ranges::count(kIgnored, key)) {
        Type(key);
    }
}

CurveStyleElement ElementForNewLetters(const CurveText& text, int32_t beside) {
    if (!text->numOfCharacters) return GetCurveStyleElement(*text, 0);
    CurveStyleElement element = GetCurveStyleElement(*text, text[beside].styleIndex);
    for (const int step : {-1, 1})
        for (int32_t at = beside; at >= 0 && at < text->numOfCharacters; at += step) {
            const int16_t font = StyleOf(*text, text[at]).font;
            if (host->GetFontCharacterSet(font) == gdi::FURTHER_LETTERS_CHARSET) continue;
            element.style.font = font;
            return element;
        }
    return element;
}

CurveStyleElement TypingElement() {
    if (Edit().typingStyle) return *Edit().typingStyle;
    return ElementForNewLetters(EditedText(), std::max(Edit().caretIndex - 1, 0));
}

void SetKeyboardScriptFromCaret() {
    if (hostGlobals->doubleByteSystem && ToolState().edit)
        host->SetKeyboardScript(host->GetFontScript(TypingElement().style.font));
}

void DeleteSelection() {
    const std::vector<ChainRange> ranges = SelectedRanges();
    if (ranges.empty() || !MoveEditingTo(ranges.front().object)) return;
    const CurveText text = EditedText();
    Edit().typingStyle = GetCurveStyleElement(*text, text[ranges.front().first].styleIndex);
    for (const auto& [object, first, end] : ranges) {
        DeleteCurveCharacters(TextOf(object), first, end);
        QueueRelayout(object);
    }
    Edit().caretIndex = ranges.front().first;
    ExtendSelectionTo(Edit().caretIndex);
}

void FinishInsertion(int32_t caret) {
    const ObjectRef object = ToolState().editedObject;
    QueueRelayout(object);
    RunRelayoutQueue();
    host->NoteDocumentChange();
    if (caret <= EditedText().Length()) return PlaceCaret(caret);
    const std::vector<ChainRange> before = RangesOfChain(object, caret - 1, caret);
    if (!before.empty() && MoveEditingTo(before.front().object)) return PlaceCaret(before.front().end);
    // What is typed can't be seen any more.
    RecordEditEnd();
    EndCurveTextEditing();
    host->DeselectAll();
    ChooseTool(kArrowTool);
}

} // namespace pathtext
