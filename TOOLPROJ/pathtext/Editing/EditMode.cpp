#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/texts/Texts.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/Following.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

#include <cstring>

namespace pathtext {

namespace {
uint32_t UndoRuns() {
    return host->GetEditStamp().words[1];
}

// With the terminator, which has the style of the last character or else the present one.
OwnedCurveText SetUpWorkingCopy(ObjectRef object) {
    OwnedCurveText copy = CopyCurveText(CurveText(object));
    const ObjectRef path = PathOf(object);
    const std::optional<CurvePath> curve = copy ? PrepareCurvePath(path, copy->settings) : std::nullopt;
    if (!curve) return {};
    const CurveText text(copy, true);
    const int32_t length = copy->numOfCharacters;
    TextStyle current;
    host->GetCurrentTextStyle(&current);
    CurveStyleElement element = ElementOf(current);
    element.charOffsetFromPath = copy->settings.baselineOffset;
    if (length > 0) element = GetCurveStyleElement(*copy, text[length - 1].styleIndex);
    if (InsertRunText(text, length, length, " ", element) < 0) return {};
    LayOutCurveText(text, *curve, GetLocalOrigin(path));
    return copy;
}

bool IsSameStyle(CurveText before, CurveText after, int32_t index) {
    const TextStyle first = StyleOf(*before, before[index]), second = StyleOf(*after, after[index]);
    return !std::memcmp(&first, &second, sizeof first);
}

// From the first character that differs, as it was and as it is.
void InvalidateChanges(ObjectRef object, CurveText before, CurveText after) {
    const auto isSame = [&](int32_t i) {
        return !std::memcmp(&before[i], &after[i], sizeof(CurveCharacter)) && IsSameStyle(before, after, i);
    };
    int32_t first = 0;
    if (before->curveFlags == after->curveFlags)
        while (first < std::min(before.Length(), after.Length()) && isSame(first)) ++first;
    for (const CurveText& text : {before, after})
        for (const CurveCharacter& character : text.Characters().subspan(size_t(first))) {
            const FixedRect box = Grown(character.encBox, character.height / 2); // slanted letters, frames
            const FixedRect area = BoundsOf(OnPage(object, GetGlyphQuad(*text, character, box)));
            host->InvalidateDocRect(&area);
        }
    if (before->curveFlags != after->curveFlags) RedrawObject(object);
}

// Undo or redo has led back into the editing, and nothing has happened since. A step for its end would take
// the place of all that can be redone, and the next undo would only lead back here. An empty text goes with a
// step.
bool HasOnlyComeBack() {
    const CurveToolState& state = ToolState();
    return state.edit && state.edit->cameBackAt == host->GetEditStamp().words[0] && EditedText().Length() > 0;
}
} // namespace

bool BeginCurveTextEditing(ObjectRef object) {
    CurveToolState& state = ToolState();
    if (state.edit || !IsPathText(object) || !Pages().GetObjectLayer(object)) return false;
    host->PrepareObjectForEditing(object);
    QueryTextEditorParams hostEditor{FourCC("TEXT"), 0};
    host->SendToolEvent(kMsgQueryTextEditor, &hostEditor);
    if (hostEditor.isActive) {
        host->DrawActiveText();
        host->FinishHostTextEditing();
    }
    OwnedCurveText copy = SetUpWorkingCopy(object);
    Owned<ListenerRef, &HostProcs::DisposeListener> tracker(host->NewTracker(CurveEditTrackerProc, 0));
    if (!copy || !tracker || !host->StartTracker(tracker.Get())) return false;
    host->DeselectAll();
    Selection().HideSelectionMarks();
    ChooseTool(kToolCodePathtext);
    state.edit = CurveEditState();
    state.edit->tracker = tracker.Release();
    state.edit->undoRuns = UndoRuns();
    state.editedObject = object;
    state.workingCopy = std::move(copy);
    host->BeginTextInput();
    RedrawObject(object);
    return true;
}

void AbortCurveTextEditing() {
    CurveToolState& state = ToolState();
    if (!state.edit) return;
    RedrawObject(state.editedObject);
    EraseEditHighlight();
    const ListenerRef tracker = state.edit->tracker;
    state.edit.reset();
    state.editedObject = kNoObject;
    state.workingCopy.Reset();
    host->DisposeListener(tracker);
    host->EndTextInput();
    Selection().ShowSelectionMarks();
}

void EndCurveTextEditing() {
    const ObjectRef object = ToolState().editedObject;
    if (object == kNoObject) return;
    CheckSpellingAt(object, Edit().caretIndex);
    for (CurveCharacter& character : EditedText().Characters()) character.inputAttribute = 0;
    RunRelayoutQueue();
    StoreWorkingCopyBack();
    AbortCurveTextEditing();
    if (TextOf(object).Length() == 0 && !TextOf(object).Is(kCurveChainMember)) {
        host->DeleteObject(object);
    } else {
        Selection().SelectObject(object, nullptr, false);
        const ReplacedValue own(reactsToLinks, false); // the letters are in their places
        host->ReportObjectOperation(object, kOperationGeometry);
    }
    host->CloseTextInput();
    host->NoteTextEditFinished();
}

void FinishCurveTextEditing(bool isWanted) {
    const CurveChange change(kTextUndoEndEditing);
    if (!HasOnlyComeBack() || (isWanted && !Edit().wasUndone)) RecordEditEnd();
    EndCurveTextEditing();
}

bool MoveEditingTo(ObjectRef object) {
    if (IsEdited(object)) return true;
    if (object == kNoObject || IsOverflowObject(object) || host->IsObjectEditLocked(object)) return false;
    const PageRef page = Pages().GetCurrentPage();
    ShowPageOf(object);
    if (!host->IsObjectShown(object)) { // on a hidden layer
        ShowPage(page);
        return false;
    }
    EndCurveTextEditing();
    return BeginCurveTextEditing(object);
}

void StoreWorkingCopyBack() {
    const CurveToolState& state = ToolState();
    if (!state.edit || IsUndoRunning() || state.edit->undoRuns != UndoRuns()) return;
    InvalidateChanges(state.editedObject, CurveText(state.editedObject), EditedText());
    if (const OwnedCurveText stored = CopyCurveText(EditedText()))
        host->SetObjectPrivateData(state.editedObject, stored, stored.Size());
}

void FollowUndo() {
    CurveToolState& state = ToolState();
    if (!state.edit || std::exchange(state.edit->undoRuns, UndoRuns()) == UndoRuns()) return;
    const ObjectRef object = state.editedObject;
    OwnedCurveText copy;
    if (IsPathText(object) && Pages().GetObjectLayer(object)) copy = SetUpWorkingCopy(object);
    if (!copy) return AbortCurveTextEditing();
    state.workingCopy = std::move(copy);
    state.edit->caretIndex = std::min(state.edit->caretIndex, EditedText().Length());
    state.edit->selectionEnd = std::min(state.edit->selectionEnd, EditedText().Length());
}

} // namespace pathtext
