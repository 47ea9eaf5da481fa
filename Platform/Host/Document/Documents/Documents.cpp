#include "Platform/Host/Document/Documents/Documents.h"

#include "Core/API/Tools.h"
#include "Core/API/Views.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/File/SavedDocument.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Views/Rulers.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/ForDocuments.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

// Settings, spacing of the grid, the unit and its scale, its name.
const GridRecord kUnits[6] = {
    {{}, 9 * kFixedOne, 72 * kFixedOne, kFixedOne, kFixedOne, "\1\""},
    {{}, 10 * kFixedOne, kFixedOne, kFixedOne, kFixedOne, "\3pt."},
    {{}, 928857, 1857713, kFixedOne, kFixedOne, "\3cm."},
    {{}, 6 * kFixedOne, 12 * kFixedOne, kFixedOne, kFixedOne, "\4pica"},
    {{}, 72 * kFixedOne, 864 * kFixedOne, kFixedOne, kFixedOne, "\1'"},
    {{}, 928857, 185771, kFixedOne, kFixedOne, "\3mm."},
};

// Only the first units have a code of their own.
int16_t CodeOfUnit(Fixed points) {
    constexpr ptrdiff_t kCodes = 4;
    const ptrdiff_t unit = std::ranges::find(kUnits, points, &GridRecord::unit) - kUnits;
    return int16_t(unit < kCodes ? unit + 1 : 0);
}

namespace {
void (*endWork)() = [] {};

constexpr Fixed kLetterWidth = 612 * kFixedOne, kLetterHeight = 792 * kFixedOne;

void SendActiveChanged(DocumentRef before) {
    ActiveDocumentParams params{before, GetFrontDocument()};
    if (!(params.previous == params.active)) SendNotification(kNotifyActiveDocumentChanged, &params);
}
} // namespace

void SetFrontDocument(DocumentRef reference) {
    auto& documents = State<OpenList>().documents;
    const auto found =
        std::ranges::find(documents, reference, [](const auto& each) { return each->reference; });
    if (found == documents.end()) return;
    const DocumentRef before = GetFrontDocument();
    std::rotate(documents.begin(), found, found + 1);
    MakeCurrent(documents.front().get());
    SendActiveChanged(before);
}

static void TakeGrid(DocumentRecord& record, const GridRecord& grid) {
    record.grid = grid;
    if (grid.unit > 0) record.measuringUnit = grid.unit;
    record.unitCode = CodeOfUnit(record.measuringUnit);
    std::ranges::copy(grid.unitName, record.unitName);
}

static void FillRecord(Document& document) {
    DocumentRecord& record = document.record;
    record.document = document.reference;
    record.selectionState = -1;
    record.unitCount = 1;
    TakeGrid(record, kUnits[0]);
    std::ranges::copy(kUnits, record.grids);
    record.gridFraction = 0.5;
    record.gridSpacing = 9;
    record.axisDivisions = 1;
    record.precision = 1000;
    record.showsSpellingMarks = 1;
}

DocumentRef NewDocumentOfKind(int32_t kind) {
    OpenList& open = State<OpenList>();
    const DocumentRef before = GetFrontDocument();
    auto made = std::make_unique<Document>();
    Document& document = *made;
    document.reference = {++open.latest};
    document.kind = int16_t(kind);
    SetSize(document, kLetterWidth, kLetterHeight);
    MakeGrayColor(0xFFFF, &document.paperColor);
    FillRecord(document);
    open.documents.insert(open.documents.begin(), std::move(made));
    MakeCurrent(&document);
    document.currentPage = AddPage(document, document.pages.size());
    if (kind == kDocumentPresentation) AddPage(document, document.pages.size())->isShared = true;
    SetCurrentLayer(document, *document.currentPage->layers.front().layer);
    SendActiveChanged(before);
    SendNotification(kNotifyDocumentOpened, nullptr);
    return document.reference;
}

void CloseDocument(DocumentRef reference) {
    Document* document = FindDocument(reference);
    if (!document) return;
    Document* const former = CurrentDocument();
    const DocumentRef front = GetFrontDocument();
    if (former == document) endWork();
    MakeCurrent(document);
    SendNotification(kNotifyDocumentClosing, nullptr);
    ForgetUndo();
    ForgetTrackersOf(&document->record);
    ForgetVariablesOf(&document->record);
    AbsentOwnersOf(*document).clear();
    RemoveLinksOf(*document);
    FreeObjectsOf(*document);
    FreeStylesOf(*document);
    auto& documents = State<OpenList>().documents;
    CloseDocumentWindow(*document);
    CloseView(reference);
    std::erase_if(documents, [&](const auto& each) { return each.get() == document; });
    MakeCurrent(former != document ? former : documents.empty() ? nullptr : documents.front().get());
    SendActiveChanged(front);
}

void SetDocumentGrid(const GridRecord* grid) {
    Document* document = CurrentDocument();
    if (!document) return;
    TakeGrid(document->record, *grid);
    RedrawRulers(*document);
    RefreshDocumentDisplay(); // dimensions tell their lengths in the unit
}

static void AddDrawingScale(const DrawingScale* scale) {
    if (Document* document = CurrentDocument()) document->scales.push_back(*scale);
}

static void DrawingScalesChanged() {
    SendNotification(kNotifyDocumentSetupChanged, nullptr);
}

static HWND GetWindowOfDocument(DocumentRef reference) {
    const Document* document = FindDocument(reference);
    return document ? document->window : HWND();
}

static void UpdateDocumentWindows() {
    RefreshDocumentViews(1);
}

void UpdateDocumentAfterImport() {
    Document* document = CurrentDocument();
    if (!document) return;
    TakeInClips(*document);
    for (const auto& layer : document->layers)
        for (Object& object : layer->objects) RecalculateObject(object.reference, false);
    RedrawDocument();
}

void EndBeforeClosing(void (*end)()) {
    endWork = end;
}

void ForgetUndoOfAllDocuments() {
    Document* const former = OpenDocuments().empty() ? nullptr : OpenDocuments().front().get();
    for (const auto& document : OpenDocuments()) {
        MakeCurrent(document.get());
        ForgetUndo();
    }
    MakeCurrent(nullptr);
    ForgetUndo(); // of what was done without a document
    MakeCurrent(former);
}

void RefreshDocumentDisplay() {
    RedrawDocument();
}

void BuildDocuments(HostProcs& procs) {
    CloseDocumentsBy(CloseDocument);
    procs.SetFrontDocument = SetFrontDocument;
    procs.GetWindowOfDocument = GetWindowOfDocument;
    procs.NewDocumentOfKind = NewDocumentOfKind;
    procs.SetDocumentGrid = SetDocumentGrid;
    procs.AddDrawingScale = AddDrawingScale;
    procs.DrawingScalesChanged = DrawingScalesChanged;
    procs.RefreshDocumentDisplay = RefreshDocumentDisplay;
    procs.UpdateDocumentWindows = UpdateDocumentWindows;
    procs.UpdateDocumentAfterImport = UpdateDocumentAfterImport;
    std::ranges::copy(kUnits, hostGlobals->unitRecords);
    BuildDocumentRecords(procs);
    BuildPageTurns(procs);
    BuildDocumentProperties();
    BuildSavedObjects(procs);
}
