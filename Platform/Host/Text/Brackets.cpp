// Calls that stand around a module's changes of texts. Here each change is complete in itself, the input
// method is always on and nothing lies beside a text record that would have to be kept in step; so most of
// them have nothing to do.
#include "Platform/Host/Tables.h"
#include "Platform/Host/Text/Editing.h"
#include "Platform/Host/Text/Places.h"

namespace {

void NothingToDo() {}
void NothingToDoWith(TextRecord*) {}
void NothingToMark(TextRecord*, int32_t) {}

// Redraws wait for the end of the update.
int32_t BeginTextUpdate() {
    return host->SwapDocumentUpdateState(0);
}
void EndTextUpdate(int32_t token) {
    host->SwapDocumentUpdateState(token);
    host->RefreshDocumentWindow();
}

void BeginStyleRunChange(int32_t* change, TextRecord*, int32_t, int32_t, int32_t) {
    *change = 1;
}
void EndStyleRunChange(int32_t) {}

void UpdateLineMetrics(TextRecord* text, int32_t) {
    host->RelayoutScratchText(text);
}

// Scrolls to where the selection starts.
void RevealTextSelection(TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text) return;
    const TextLayout layout = LayOut(*text);
    const TextLine& line = layout.lines[LineAt(layout, text->selectionStart)];
    const Affine toPage = LayoutToPage(*text, hostGlobals->currentView->editedObject);
    const PathPoint point = toPage({LeftOf(line, text->selectionStart), line.baseline});
    host->ScrollToPoint(host->DocumentToViewPoint(ToFixedPoint(point)), 1);
}

} // namespace

void BuildTextBrackets(TextProcs& procs) {
    procs.ContinueTextEditing = NothingToDo;
    procs.FinishHostTextEditing = NothingToDo;
    procs.CloseTextInput = NothingToDo;
    procs.NoteTextEditFinished = NothingToDo;
    procs.BeginTextInput = NothingToDo;
    procs.EndTextInput = NothingToDo;
    procs.PrepareFlowChange = NothingToDo;
    procs.ClearTextOptions = NothingToDoWith;
    procs.CopyPendingLineHeights = NothingToDoWith;
    procs.NoteTextChange = NothingToDoWith;
    procs.NormalizeDoubleByteText = NothingToDoWith;
    procs.PrepareTextMarking = NothingToDoWith;
    procs.MarkTextLayoutDirty = NothingToMark;
    procs.BeginTextUpdate = BeginTextUpdate;
    procs.EndTextUpdate = EndTextUpdate;
    procs.UpdateLineMetrics = UpdateLineMetrics;
    procs.RevealTextSelection = RevealTextSelection;
}

void BuildStyleBrackets(TypeStyleProcs& procs) {
    procs.BeginStyleRunChange = BeginStyleRunChange;
    procs.EndStyleRunChange = EndStyleRunChange;
}
