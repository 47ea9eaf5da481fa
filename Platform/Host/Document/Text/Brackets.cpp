// Calls that stand around a module's changes of texts. Here each change is complete in itself, the input
// method is always on and nothing lies beside a text record that would have to be kept in step; so most of
// them have nothing to do.
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"

namespace {

// Redraws wait for the end of the update.
int32_t BeginTextUpdate() {
    return SwapDocumentUpdateState(0);
}
void EndTextUpdate(int32_t token) {
    SwapDocumentUpdateState(token);
    RefreshDocumentWindow();
}

// Scrolls to where the selection starts.
void RevealTextSelection(TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text) return;
    ShowPageOf(hostGlobals->currentView->editedObject);
    const std::shared_ptr<const TextLayout> layout = LayOut(*text);
    const TextLine& line = layout->lines[LineAt(*layout, text->selectionStart)];
    const Affine toPage = LayoutToPage(*text, hostGlobals->currentView->editedObject);
    const PathPoint point = toPage({LeftOf(line, text->selectionStart), line.baseline});
    ScrollToPoint(DocumentToViewPoint(ToFixedPoint(point)), 1);
}

} // namespace

void BuildTextBrackets(TextProcs& procs) {
    DoesNothing(procs.FinishHostTextEditing);
    DoesNothing(procs.CloseTextInput);
    DoesNothing(procs.NoteTextEditFinished);
    DoesNothing(procs.BeginTextInput);
    DoesNothing(procs.EndTextInput);
    DoesNothing(procs.PrepareFlowChange);
    DoesNothing(procs.NoteTextChange);
    DoesNothing(procs.NormalizeDoubleByteText);
    DoesNothing(procs.PrepareTextMarking);
    procs.BeginTextUpdate = BeginTextUpdate;
    procs.EndTextUpdate = EndTextUpdate;
    procs.RevealTextSelection = RevealTextSelection;
}
