#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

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
    StoreWorkingCopy();
    AbortCurveTextEditing();
    if (TextOf(object).Length() == 0 && !TextOf(object).Is(kCurveChainMember))
        host->DeleteObject(object);
    else
        Selection().SelectObject(object, nullptr, false);
    host->CloseTextInput();
    host->NoteTextEditFinished();
}

void FinishCurveTextEditing() {
    const CurveChange change(kTextUndoEndEditing);
    RecordEditEnd();
    EndCurveTextEditing();
}

bool MoveEditingTo(ObjectRef object) {
    if (IsEdited(object)) return true;
    if (object == kNoObject || IsOverflowObject(object) || !CanEditOnLayer(object)) return false;
    EndCurveTextEditing();
    return BeginCurveTextEditing(object);
}

bool CanEditOnLayer(ObjectRef object) {
    const LayerRef layer = Pages().GetObjectLayer(object);
    if (!layer || Pages().IsLayerEditable(layer)) return true;
    host->ShowAlert(LoadResString(kTextLayerLocked), LoadResString(kTextOK), "", "");
    return false;
}

void StoreWorkingCopy() {
    const CurveToolState& state = ToolState();
    if (!state.edit || IsUndoRunning() || state.edit->undoRuns != UndoRuns()) return;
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
