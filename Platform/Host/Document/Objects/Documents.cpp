// The open documents, and which of them is worked on.
#include "Platform/Host/Document/Objects/Documents.h"

#include "Core/API/Tools.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

static OpenList& Open() {
    return State<OpenList>();
}

Document* CurrentDocument() {
    return Open().current;
}

const std::vector<std::unique_ptr<Document>>& OpenDocuments() {
    return Open().documents;
}

Document* FindDocument(DocumentRef reference) {
    for (const auto& document : Open().documents)
        if (document->reference == reference) return document.get();
    return nullptr;
}

void MakeCurrent(Document* document) {
    Open().current = document;
    hostGlobals->currentDocument = document ? &document->record : nullptr;
    TellFollowers(&Follower::DocumentShown, document ? document->reference : DocumentRef{});
}

void SetSize(Document& document, Fixed width, Fixed height) {
    document.width = width;
    document.height = height;
    document.record.pageWidthPoints = RoundFixed(width);
    document.record.pageHeightPoints = RoundFixed(height);
}

void ResizePages(Document& document, Fixed width, Fixed height) {
    SetSize(document, width, height);
    NoteDocumentChange();
    SendNotification(kNotifyDocumentSetupChanged, nullptr);
    TellFollowers(&Follower::PagesResized, document);
}

static double SizeOf(const FixedRect& area) {
    return (double(area.right) - double(area.left)) * (double(area.bottom) - double(area.top));
}

// Areas that lie far from each other stay apart, so that nothing between them is redrawn.
void MarkForRedraw(Document& document, const FixedRect& area) {
    constexpr size_t kMostAreas = 4;
    std::vector<FixedRect>& dirty = document.dirtyAreas;
    const auto growth = [&](const FixedRect& other) {
        return SizeOf(Union(other, area)) - SizeOf(other) - SizeOf(area);
    };
    const auto nearest = std::ranges::min_element(dirty, {}, growth);
    if (nearest != dirty.end() && (growth(*nearest) <= 0 || dirty.size() == kMostAreas))
        *nearest = Union(*nearest, area);
    else
        dirty.push_back(area);
}

// The handles stand round the frame.
void MarkForRedraw(const Object& object, bool withHandles) {
    constexpr Fixed kHandle = 4 * kFixedOne;
    const FixedRect area = OuterBounds(object);
    MarkForRedraw(*object.document, withHandles ? Grown(Union(area, PlacedBounds(object)), kHandle) : area);
}

Page* FindPage(PageRef reference) {
    Document* document = CurrentDocument();
    if (!document) return nullptr;
    // Mostly it is the current one that is meant, which counts where there are thousands.
    if (!reference || (document->currentPage && document->currentPage->reference == reference))
        return document->currentPage;
    for (const auto& page : document->pages)
        if (page->reference == reference) return page.get();
    return nullptr;
}

Layer* FindLayer(LayerRef reference) {
    const Document* document = CurrentDocument();
    const size_t index = size_t(reference.value) - 1;
    return document && index < document->layers.size() ? document->layers[index].get() : nullptr;
}

Layer* LayerOf(const Object& object) {
    const Object* outermost = &object;
    while (outermost->group) outermost = outermost->group;
    const ObjectOrder* order = OrderOf(*outermost);
    return order ? static_cast<const LayerObjects*>(order)->layer : nullptr;
}

void SetCurrentLayer(Document& document, Layer& layer) {
    document.currentLayer = &layer;
    document.record.currentLayer = layer.number;
}

void RedrawDocument() {
    constexpr FixedRect kAll{INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX}; // also what lies beside the page
    InvalidateDocRect(&kAll);
}

bool HasActiveDocument() {
    return CurrentDocument();
}

static int32_t CountDocuments() {
    return int32_t(Open().documents.size());
}

DocumentRef GetFrontDocument() {
    const auto& documents = Open().documents;
    return documents.empty() ? DocumentRef{} : documents.front()->reference;
}

static bool IsEditingBlocked() {
    return !CurrentDocument();
}

void NoteDocumentChange() {
    if (Document* document = CurrentDocument()) document->isModified = true;
    TellFollowers(&Follower::DocumentChanged);
}

void InvalidateDocRect(const FixedRect* area) {
    if (Document* document = CurrentDocument()) MarkForRedraw(*document, *area);
}

int32_t SwapDocumentUpdateState(int32_t state) {
    Document* document = CurrentDocument();
    return document ? std::exchange(document->updates, state) : 1;
}

// For a change that belongs to another document.
static void GoToDocument(DocumentRef reference) {
    Document* const document = FindDocument(reference);
    if (document || !reference) MakeCurrent(document);
}

void BuildOpenDocuments(DocumentProcs& procs) {
    procs.HasActiveDocument = HasActiveDocument;
    procs.CountDocuments = CountDocuments;
    procs.GetFrontDocument = GetFrontDocument;
    procs.IsEditingBlocked = IsEditingBlocked;
    procs.NoteDocumentChange = NoteDocumentChange;
    procs.InvalidateDocRect = InvalidateDocRect;
    procs.SwapDocumentUpdateState = SwapDocumentUpdateState;
    undoHelpers.goToDocument = GoToDocument;
}
