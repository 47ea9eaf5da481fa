// Pages of the document.
#include "Platform/Host/Document/Layers/Layers.h"

#include "Core/API/LinkSuite.h"
#include "Core/API/Tools.h"
#include "Core/API/Undo.h"
#include "Platform/Host/Document/Layers/LayerUndo.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

namespace {
struct PageNumbers {
    int32_t latest = 0; // references are never given out again
};
struct PageTurns {
    bool arePassing = false;
};
} // namespace

std::unique_ptr<Page> NewEmptyPage(Document& document) {
    auto page = std::make_unique<Page>();
    page->reference = {++State<PageNumbers>().latest};
    page->document = &document;
    return page;
}

Page* AddPage(Document& document, size_t index) {
    auto page = NewEmptyPage(document);
    page->layers.push_back({AddLayer(document)});
    Page* const added = page.get();
    document.pages.insert(document.pages.begin() + ptrdiff_t(index), std::move(page));
    return added;
}

static bool IsOfKind(const Page& page, int32_t kind) {
    return page.isShared == (kind == kSharedPages);
}

static int32_t CountPageEntries(int32_t kind) {
    const Document* document = CurrentDocument();
    if (!document) return 0;
    return int32_t(
        std::ranges::count_if(document->pages, [&](const auto& page) { return IsOfKind(*page, kind); }));
}

static PageRef GetPageEntry(int32_t kind, int32_t index) {
    const Document* document = CurrentDocument();
    if (!document) return {};
    for (const auto& page : document->pages)
        if (IsOfKind(*page, kind) && --index == 0) return page->reference;
    return {};
}

static int32_t GetPageEntryIndex(int32_t kind, PageRef reference) {
    const Page* page = FindPage(reference);
    if (!page || !IsOfKind(*page, kind)) return 0;
    int32_t index = 1;
    for (const auto& each : page->document->pages) {
        if (each.get() == page) return index;
        index += IsOfKind(*each, kind);
    }
    return 0;
}

static int32_t CountPages() {
    return CountPageEntries(kOrdinaryPages);
}

static PageRef GetNthPage(int32_t number) {
    return GetPageEntry(kOrdinaryPages, number);
}

static PageRef GetNextPage(PageRef page) {
    const int32_t number = GetPageEntryIndex(kOrdinaryPages, page);
    return number ? GetNthPage(number + 1) : PageRef{};
}

PageRef GetCurrentPage() {
    const Page* page = FindPage({});
    return page ? page->reference : PageRef{};
}

static PageLayer* FindShown(Page& page, const Layer* layer) {
    const auto shown = std::ranges::find(page.layers, layer, &PageLayer::layer);
    return shown == page.layers.end() ? nullptr : &*shown;
}

void ChooseUsableLayer(Document& document) {
    const auto isUsable = [](const PageLayer& shown) {
        const Layer& layer = *shown.layer;
        return shown.isVisible && !layer.isLocked && !layer.isGrid && !layer.isGuides;
    };
    Page& page = *document.currentPage;
    const PageLayer* const chosen = FindShown(page, document.currentLayer);
    if (page.layers.empty() || (chosen && isUsable(*chosen))) return;
    const auto topmost = std::find_if(page.layers.rbegin(), page.layers.rend(), isUsable);
    if (topmost != page.layers.rend())
        SetCurrentLayer(document, *topmost->layer);
    else if (!chosen)
        SetCurrentLayer(document, *page.layers.back().layer);
}

// The handles of what another page shows would float over this one.
static void DeselectHidden(const Document& document) {
    if (State<PageTurns>().arePassing) return;
    const HeldSelectionNotices held;
    for (const ObjectRef object : SelectedObjects())
        if (!FindShown(*document.currentPage, LayerOf(*FindObject(object)))) DeselectObject(object);
}

Status SetCurrentPage(PageRef reference) {
    Page* page = FindPage(reference);
    if (!page) return kBadParameter;
    Document& document = *page->document;
    if (document.currentPage == page) return kNoError;
    document.currentPage = page;
    ChooseUsableLayer(document);
    DeselectHidden(document);
    RedrawDocument();
    return kNoError;
}

void ShowPageOf(ObjectRef object) {
    ObjectPlace place;
    if (FindObjectPlace(GetCurrentPage(), object, &place)) return;
    for (int32_t number = 1; number <= CountPages(); ++number)
        if (FindObjectPlace(GetNthPage(number), object, &place))
            return void(SetCurrentPage(GetNthPage(number)));
}

PassingPages::PassingPages() : page(GetCurrentPage()), layer(GetCurrentLayer()) {
    State<PageTurns>().arePassing = true;
}

PassingPages::~PassingPages() {
    SetCurrentPage(page);
    SetCurrentLayer(layer);
    State<PageTurns>().arePassing = false;
}

// Whether a page other than this one shows the layer.
static bool IsShownElsewhere(const Page& page, const Layer* layer) {
    return std::ranges::any_of(page.document->pages, [&](const auto& each) {
        return each.get() != &page && FindShown(*each, layer);
    });
}

// Not the current one, if there is another.
static void TurnFrom(const Page& page) {
    if (page.document->currentPage != &page) return;
    const int32_t number = GetPageEntryIndex(kOrdinaryPages, page.reference);
    SetCurrentPage(GetNthPage(number > 1 ? number - 1 : page.isShared ? 1 : 2));
}

namespace {
// A page that is there or isn't. While it isn't, the record holds it with the layers that no other page
// shows.
class PageInDocument : public UndoRecord {
public:
    explicit PageInDocument(PageRef reference) : reference(reference) {}

protected:
    void TakeAway() {
        const Page* const removed = FindPage(reference);
        if (!removed) return;
        TurnFrom(*removed);
        Document& document = *removed->document;
        for (const PageLayer& shown : removed->layers) {
            if (IsShownElsewhere(*removed, shown.layer)) continue;
            const auto own = std::ranges::find(document.layers, shown.layer, &std::unique_ptr<Layer>::get);
            layers.emplace_back(own - document.layers.begin(), std::move(*own));
            document.layers.erase(own);
        }
        const auto place = std::ranges::find(document.pages, removed, &std::unique_ptr<Page>::get);
        pageIndex = place - document.pages.begin();
        page = std::move(*place);
        document.pages.erase(place);
        NumberLayers(document);
        NoteDocumentChange();
    }
    void PutBack() {
        if (!page) return;
        Document& document = *page->document;
        const auto in = [](auto& list, ptrdiff_t index) {
            return list.begin() + std::min(index, ptrdiff_t(list.size()));
        };
        for (; !layers.empty(); layers.pop_back())
            document.layers.insert(in(document.layers, layers.back().first), std::move(layers.back().second));
        document.pages.insert(in(document.pages, pageIndex), std::move(page));
        NumberLayers(document);
        NoteDocumentChange();
    }

    const PageRef reference;

private:
    std::vector<std::pair<ptrdiff_t, std::unique_ptr<Layer>>> layers; // with their places
    std::unique_ptr<Page> page;
    ptrdiff_t pageIndex = 0;
};

// A page on which something is left stays.
class InsertedPage : public PageInDocument {
public:
    using PageInDocument::PageInDocument;
    void Undo() override {
        const Page* const inserted = FindPage(reference);
        if (!inserted || inserted == inserted->document->currentPage) return;
        const auto isInUse = [&](const PageLayer& shown) {
            return shown.layer->isShared || shown.layer->objects.Count() > 0 ||
                   shown.layer == inserted->document->currentLayer;
        };
        if (std::ranges::none_of(inserted->layers, isInUse)) TakeAway();
    }
    void Redo() override { PutBack(); }
};

class RemovedPage : public PageInDocument {
public:
    explicit RemovedPage(PageRef reference) : PageInDocument(reference) { TakeAway(); }
    void Undo() override { PutBack(); }
    void Redo() override { TakeAway(); }
};
} // namespace

class AbsentPage : public PageInDocument {
public:
    explicit AbsentPage(PageRef reference) : PageInDocument(reference) { TakeAway(); }
    ~AbsentPage() override { PutBack(); }
    void Undo() override {}
    void Redo() override {}
};

FrontPageAlone::FrontPageAlone() : document(*CurrentDocument()), wasModified(document.isModified) {
    std::vector<PageRef> absent;
    for (const auto& page : document.pages)
        if (!page->isShared && page.get() != document.currentPage) absent.push_back(page->reference);
    for (const PageRef page : absent) others.push_back(std::make_unique<AbsentPage>(page));
}

FrontPageAlone::~FrontPageAlone() {
    while (!others.empty()) others.pop_back(); // each returns to the place that it had then
    document.isModified = wasModified;
}

void RemovePageForUndo() {
    const Page& page = *FindPage({});
    for (const PageLayer& shown : page.layers)
        if (!IsShownElsewhere(page, shown.layer))
            while (const Object* const object = shown.layer->objects.At(shown.layer->objects.Count() - 1))
                DeleteObject(object->reference);
    RecordUndo(std::make_unique<RemovedPage>(page.reference));
}

namespace {
PageRef InsertPage(int32_t after) {
    Document* document = CurrentDocument();
    if (!document) return {};
    const size_t index = size_t(std::clamp(after, 0, CountPages()));
    const Page* page = AddPage(*document, index);
    if (IsChangeOpen()) RecordUndo(std::make_unique<InsertedPage>(page->reference));
    NoteDocumentChange();
    return page->reference;
}

Status DeletePage(PageRef reference) {
    Page* page = FindPage(reference);
    if (!page || (!page->isShared && CountPages() == 1)) return kBadParameter;
    reference = page->reference; // another page becomes the current one
    Document& document = *page->document;
    TurnFrom(*page);
    while (!page->layers.empty()) RemovePageLayer(reference, page->layers.back().layer->number);
    std::erase_if(document.pages, [&](const auto& each) { return each.get() == page; });
    NoteDocumentChange();
    return kNoError;
}

class RenamedPage : public UndoRecord {
public:
    explicit RenamedPage(const Page& page) : page(page.reference), other(page.name) {}
    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

private:
    void Exchange() {
        if (Page* const renamed = FindPage(page)) std::swap(renamed->name, other);
        NoteDocumentChange();
    }

    const PageRef page;
    std::string other;
};

void GetPageName(PageRef reference, char* name) {
    const Page* page = FindPage(reference);
    GiveName(page ? page->name : "", name, kLongestName);
}

Status SetPageName(PageRef reference, const char* name) {
    Page* page = FindPage(reference);
    if (!page) return kBadParameter;
    if (IsChangeOpen()) RecordUndo(std::make_unique<RenamedPage>(*page));
    const std::string former = std::exchange(page->name, FromHostText(name));
    PageRenamedParams names{former.c_str(), page->name.c_str()};
    if (const int16_t links = FindToolIndex(kToolCodeLinks); links >= 0)
        CallTool(links, nullptr, kMsgPageRenamed, &names);
    NoteDocumentChange();
    return kNoError;
}

// In a document with facing pages the first page lies alone on the right; then left and right ones follow.
int16_t GetPageSide(PageRef reference) {
    const Page* page = FindPage(reference);
    if (!page || !page->document->hasFacingPages) return kPageSingle;
    return GetPageEntryIndex(kOrdinaryPages, page->reference) % 2 ? kPageRight : kPageLeft;
}

bool IsFacingPage(PageRef reference) {
    return GetPageSide(reference) != kPageSingle;
}

void GetPageFrame(PageRef reference, FixedRect* frame) {
    *frame = {};
    const Page* page = FindPage(reference);
    if (!page) return;
    const Document& document = *page->document;
    *frame = {0, 0, document.height, document.width};
    if (GetPageSide(reference) != kPageRight) return;
    frame->left = document.width;
    frame->right = Add(document.width, document.width);
}

void GetPageRulerOrigin(PageRef reference, Fixed* horizontal, Fixed* vertical) {
    const Page* page = FindPage(reference);
    *horizontal = page ? page->rulerOrigin.h : 0;
    *vertical = page ? page->rulerOrigin.v : 0;
}

bool IsPageEditable(PageRef reference) {
    return FindPage(reference);
}

bool IsSharedPage(PageRef reference) {
    const Page* page = FindPage(reference);
    return page && page->isShared;
}

void GetPageSettings(PageRef reference, PageSettings* settings) {
    const Page* page = FindPage(reference);
    *settings = page ? page->settings : PageSettings{};
}

Status SetPageSettings(PageRef reference, const PageSettings* settings) {
    Page* page = FindPage(reference);
    if (!page) return kBadParameter;
    page->settings = *settings;
    NoteDocumentChange();
    return kNoError;
}

int32_t GetPageFrameDelay(PageRef reference) {
    const Page* page = FindPage(reference);
    return page ? page->settings.duration : 0;
}

Status SetPageFrameDelay(PageRef reference, int32_t delay) {
    Page* page = FindPage(reference);
    if (!page || delay < 0) return kBadParameter;
    page->settings.duration = delay;
    NoteDocumentChange();
    return kNoError;
}

Status PreparePageTurn() {
    return CurrentDocument() ? kNoError : kBadParameter;
}

// The page that shows before and after a change is noted with it.
struct PageTurn : UndoRecord {
    void Undo() override {}
    void Redo() override {}
};

Status TurnToPage(PageRef reference) {
    BeginUndoableChange();
    RecordUndo(std::make_unique<PageTurn>());
    return EndUndoableChange(SetCurrentPage(reference));
}

Status RefreshAfterPageTurn() {
    RedrawDocument();
    return kNoError;
}
} // namespace

void BuildPages(PageSuite& suite) {
    suite.CountPages = CountPages;
    suite.GetNthPage = GetNthPage;
    suite.GetNextPage = GetNextPage;
    suite.GetCurrentPage = GetCurrentPage;
    suite.SetCurrentPage = SetCurrentPage;
    suite.InsertPage = InsertPage;
    suite.DeletePage = DeletePage;
    suite.CountPageEntries = CountPageEntries;
    suite.GetPageEntry = GetPageEntry;
    suite.GetPageEntryIndex = GetPageEntryIndex;
    suite.GetPageName = GetPageName;
    suite.SetPageName = SetPageName;
    suite.GetPageFrame = GetPageFrame;
    suite.GetPageRulerOrigin = GetPageRulerOrigin;
    suite.IsPageEditable = IsPageEditable;
    suite.IsSharedPage = IsSharedPage;
    suite.IsFacingPage = IsFacingPage;
    suite.GetPageSide = GetPageSide;
    suite.GetPageFrameDelay = GetPageFrameDelay;
    suite.SetPageFrameDelay = SetPageFrameDelay;
    suite.GetPageSettings = GetPageSettings;
    suite.SetPageSettings = SetPageSettings;
}

void BuildPageTurns(DocumentProcs& procs) {
    procs.PreparePageTurn = PreparePageTurn;
    procs.TurnToPage = TurnToPage;
    procs.RefreshAfterPageTurn = RefreshAfterPageTurn;
    undoHelpers.shownPage = GetCurrentPage;
    undoHelpers.turnTo = [](PageRef page) { SetCurrentPage(page); };
}
