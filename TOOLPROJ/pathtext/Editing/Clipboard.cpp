// Cut, copy and paste go through a text of the host's.
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Objects/Making.h"

namespace pathtext {

namespace {
// Null when the clipboard has no text that fits a record.
OwnedCurveText ClipboardText() {
    const ReplacedValue batch(hostGlobals->textBatchFlag, 1);
    const ScratchText scratch(host->NewTextRecord({}));
    OwnedCurveText pasted = NewCurveText();
    if (!scratch || !pasted) return {};
    host->PasteIntoTextRecord(scratch.Get());
    pasted->settings = EditedText()->settings;
    if (scratch.Get()->length < 1 || !AppendHostText(CurveText(pasted), *scratch.Get())) return {};
    return pasted;
}
} // namespace

bool CopyCurveText() {
    const std::vector<ChainRange> ranges = SelectedRanges();
    const ScratchText scratch(host->NewTextRecord({}));
    if (ranges.empty() || !scratch) return false;
    for (const auto& [object, first, end] : ranges)
        AppendToHostText(*scratch.Get(), TextOf(object), first, end);
    host->SetTextSelection(0, scratch.Get()->length, scratch.Get());
    host->CopyTextSelection(scratch.Get());
    return true;
}

bool CutCurveText() {
    if (!CopyCurveText()) return false;
    const CurveChange change(kTextUndoCut);
    RecordEditStateUndo();
    DeleteSelection();
    if (ToolState().edit) FinishInsertion(Edit().caretIndex);
    return true;
}

bool PasteCurveText() {
    OwnedCurveText pasted = ClipboardText();
    const auto [first, end] = OwnSelection();
    if (!pasted || EditedText().Length() - (end - first) + pasted->numOfCharacters > kLongestText) {
        host->ReportError(kOutOfMemory, LoadResString(kTextPaste), nullptr);
        return false;
    }
    if (first == end && EditedText()[first].angle == kNotPlaced) return false;
    const CurveChange change(kTextUndoPaste);
    RecordEditStateUndo();
    DeleteSelection();
    if (!ToolState().edit) return false;
    const int32_t caret = Edit().caretIndex, count = pasted->numOfCharacters;
    const bool isPasted = CopyCurveCharacters(CurveText(pasted), 0, count, EditedText(), caret);
    if (!isPasted) host->ReportError(kOutOfMemory, LoadResString(kTextPaste), nullptr);
    const int32_t behind = isPasted ? caret + count : caret;
    MeasureCurveCharacters(*EditedText(), caret, behind); // the case of a letter may depend on its neighbour
    Edit().typingStyle.reset();
    for (const int32_t edge : {caret, behind}) CheckSpellingAt(ToolState().editedObject, edge);
    FinishInsertion(behind);
    SetKeyboardScriptFromCaret();
    return isPasted;
}

} // namespace pathtext
