#include "Platform/Host/Desk/Commands/Desk.h"

#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/UndoneChanges.h"
#include "Platform/Windows/User.h"

#include <algorithm>

static void Activate(Document& document) {
    SetActiveWindow(DocumentWindow(document));
    SetFocus(DrawingView(document));
    ShowSelectionMarks();
    SendNotification(kNotifySelectionChanged, nullptr);
}

void LeaveEditing() {
    EndTrackers();
    StopPainting();
}

FloatInPicture FinishForSaving() {
    {
        const UndoneChangesStay stay;
        EndTrackers();
    }
    return FloatInPicture(GetPaintEditDocument());
}

void ShowDocument() {
    FitWindowToPage(*CurrentDocument());
    Activate(*CurrentDocument());
}

void SizeDocument(int width, int height) {
    SizeDocumentWindow(*CurrentDocument(), width, height);
}

std::vector<DocumentRef> DocumentsByAge() {
    std::vector<DocumentRef> documents;
    for (const auto& document : OpenDocuments()) documents.push_back(document->reference);
    std::ranges::sort(documents, {}, &DocumentRef::value);
    return documents;
}

void GoToDocument(DocumentRef document) {
    if (document == GetFrontDocument()) return;
    LeaveEditing();
    SetFrontDocument(document);
    Activate(*CurrentDocument());
}

void CloseFrontDocument() {
    LeaveEditing();
    LeaveToolMode();
    CloseDocument(GetFrontDocument());
    if (CurrentDocument()) Activate(*CurrentDocument());
}

void ChooseTool(ListenerRef tool) {
    for (const ListenerRef tracker : RunningTrackers()) {
        ToolSelection next{tool, 1};
        if (IsTrackerRunning(tracker) && SendToolMessage(tracker, kMsgTrackerToolChanged, &next)) continue;
        if (IsTrackerRunning(tracker)) SendToolMessage(tracker, kMsgTrackerEnd, nullptr);
    }
    SelectTool(tool);
}
