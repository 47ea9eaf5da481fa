// The "KTR ZV Document Suite".
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <utility>

static DocumentRef GetCurrentDocument() {
    const Document* document = CurrentDocument();
    return document ? document->reference : DocumentRef{};
}

Status SetCurrentDocument(DocumentRef reference) {
    Document* document = FindDocument(reference);
    if (!document) return kBadParameter;
    MakeCurrent(document);
    return kNoError;
}

namespace {
int16_t GetDocumentKind() {
    const Document* document = CurrentDocument();
    return document ? document->kind : int16_t(0);
}

void GetDocumentSize(Fixed* width, Fixed* height) {
    const Document* document = CurrentDocument();
    *width = document ? document->width : 0;
    *height = document ? document->height : 0;
}

// Pages get another size; undo and redo do the same again.
class Resizing : public UndoRecord {
public:
    Resizing(Fixed width, Fixed height) : width(width), height(height) { Exchange(); }
    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

private:
    void Exchange() {
        Document& document = *CurrentDocument();
        const Fixed formerWidth = document.width, formerHeight = document.height;
        ResizePages(document, width, height);
        width = formerWidth, height = formerHeight;
    }

    Fixed width, height;
};
} // namespace

// Only a part of a greater change can be undone: whoever makes a document gives it a size, too.
Status SetDocumentSize(Fixed width, Fixed height) {
    Document* document = CurrentDocument();
    if (!document || width <= 0 || height <= 0) return kBadParameter;
    State<OpenList>().latestSized = document->reference;
    auto resizing = std::make_unique<Resizing>(width, height);
    if (IsChangeOpen()) RecordUndo(std::move(resizing));
    return kNoError;
}

static void GetPaperColor(ColorSpec* color) {
    if (const Document* document = CurrentDocument()) *color = document->paperColor;
}

static bool HasFacingPages() {
    const Document* document = CurrentDocument();
    return document && document->hasFacingPages;
}

static bool GetDocumentRotation(Matrix* matrix) {
    const Document* document = CurrentDocument();
    const bool isTurned = document && document->axes;
    *matrix = isTurned ? *document->axes : ToMatrix({});
    return isTurned;
}

static int32_t SaveDocumentState() {
    return SwapDocumentUpdateState(0);
}

static void RestoreDocumentState(int32_t state) {
    SwapDocumentUpdateState(state);
}

static int32_t ExchangeDocumentFlag(int32_t value) {
    Document* document = CurrentDocument();
    return document ? std::exchange(document->notesChanges, value != 0) : 1;
}

static Status NotifyObjectPlaced(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    if (!OrderOf(*object) && InsertObject(reference) != 0) return kBadParameter;
    RecalculateObject(reference, true);
    NoteDocumentChange();
    return kNoError;
}

static void InvalidateDocumentRect(const FixedRect* area, bool, LayerRef) {
    InvalidateDocRect(area);
}

void RedrawActiveDocument() {
    RedrawDocument();
}

void BuildDocumentSuite() {
    auto& suite = HostSuite<DocumentSuite>("KTR ZV Document Suite", 1);
    suite.GetCurrentDocument = GetCurrentDocument;
    suite.SetCurrentDocument = SetCurrentDocument;
    suite.GetDocumentKind = GetDocumentKind;
    suite.GetDocumentSize = GetDocumentSize;
    suite.SetDocumentSize = SetDocumentSize;
    suite.GetPaperColor = GetPaperColor;
    suite.HasFacingPages = HasFacingPages;
    suite.GetDocumentRotation = GetDocumentRotation;
    suite.SaveDocumentState = SaveDocumentState;
    suite.RestoreDocumentState = RestoreDocumentState;
    suite.ExchangeDocumentFlag = ExchangeDocumentFlag;
    suite.NotifyObjectPlaced = NotifyObjectPlaced;
    suite.NotifyObjectArranged = NotifyObjectPlaced;
    suite.InvalidateDocumentRect = InvalidateDocumentRect;
    suite.RedrawActiveDocument = RedrawActiveDocument;
    hostGlobals->hostServices->documents = &suite;
}
