#include "TOOLPROJ/kits/exportfilter/Images/DrawPrimitive.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Walk/WalkState.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

WalkState walk;

namespace {
constexpr double kPointsPerInch = 72;
constexpr int32_t kOutputToExporter = 3;

// The view before the walk.
struct {
    int32_t documentState, outputKind;
    Fixed scaleH, scaleV;
    ZVFixedPoint origin;
} before;

const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

double ViewPixelsForPoint() {
    const int32_t resolution = hostGlobals->currentView->resolution;
    return resolution ? resolution / kPointsPerInch : 1;
}

// The grid and the guides of a page are out of sight while it stands.
class HiddenHelpLayers {
public:
    explicit HiddenHelpLayers(PageRef page) : page(page) {
        for (int32_t i = Pages().CountPageLayers(page); i > 0; --i) {
            const LayerRef layer = Pages().GetNthPageLayer(page, i);
            if (!Pages().IsGridLayer(layer) && !Pages().IsGuideLayer(layer)) continue;
            if (!Pages().IsLayerVisibleOnPage(page, layer)) continue;
            layers.push_back(layer);
            Pages().SetLayerVisibleOnPage(page, layer, false);
        }
    }
    HiddenHelpLayers(const HiddenHelpLayers&) = delete;
    ~HiddenHelpLayers() {
        for (const LayerRef layer : layers) Pages().SetLayerVisibleOnPage(page, layer, true);
    }

private:
    PageRef page;
    std::vector<LayerRef> layers;
};

bool DrawPage(const FixedRect& box) {
    const HiddenHelpLayers hidden(walk.page);
    const ObjectDrawProcs& procs = *hostGlobals->currentView->objectProcs;
    procs.BeginViewDrawing();
    const OnExit endDrawing(procs.EndViewDrawing);
    if (!walk.filter->BeginPage(walk.page)) return false;

    const OnExit removeHooks(RestoreHooksIfAny);
    ReinstallHooks();
    const ViewDrawSuite& suite = *hostGlobals->hostServices->viewDraw;
    const auto draw = walk.port->renderAlternate ? suite.DrawPageAreaWithText : suite.DrawPageArea;
    return draw(walk.renderer, walk.page, &box, walk.port->renderOption, 1) == kNoError &&
           !HasUserCanceled() && walk.filter->EndPage(walk.page);
}
} // namespace

bool BeginPageWalk(CExportFilter& filter) {
    walk.filter = &filter;
    walk.port = &filter.GetPortRecord();
    walk.pageScale = walk.port->resolution / kPointsPerInch;
    walk.isCanceled = false;

    const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    before.documentState = hostGlobals->hostServices->documents->SaveDocumentState();
    before.outputKind = procs.ViewOutputKind();
    procs.GetViewScale(&before.scaleH, &before.scaleV);
    procs.GetViewOrigin(&before.origin);
    procs.SetViewOutputKind(kOutputToExporter);
    const Fixed scale = host->ConvertDoubleToFixed(walk.pageScale);
    procs.SetViewScale(scale, scale);
    procs.SetViewOrigin({0, 0});
    return filter.CreateRenderContext(&walk.renderer);
}

void EndPageWalk() {
    walk.filter = nullptr;
    walk.port = nullptr;
    if (walk.renderer) hostGlobals->hostServices->viewDraw->DisposeRenderer(std::exchange(walk.renderer, {}));
    ForgetSharedImages();
    const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    procs.SetViewOrigin(before.origin);
    procs.SetViewScale(before.scaleH, before.scaleV);
    procs.SetViewOutputKind(before.outputKind);
    hostGlobals->hostServices->documents->RestoreDocumentState(before.documentState);
}

int32_t GetPageCount() {
    return Pages().CountPages();
}

void SelectPage(int32_t number) {
    walk.page = Pages().GetNthPage(number);
}

bool PageHasExportableLayer(int32_t number) {
    const PageRef page = Pages().GetPageEntry(kOrdinaryPages, number);
    if (!page) return true;
    for (int32_t i = Pages().CountPageLayers(page); i > 0; --i)
        if (Pages().IsLayerPrintableOnPage(page, Pages().GetNthPageLayer(page, i))) return true;
    return false;
}

PageInfoRecord GetPageRecord(int32_t number) {
    const PageRef page = number > 0 ? Pages().GetNthPage(number) : walk.page;
    PageInfoRecord record{};
    Pages().GetPageName(page, record.title);
    Pages().GetPageRulerOrigin(page, &record.rulerOriginX, &record.rulerOriginY);
    record.isEditable = Pages().IsPageEditable(page);
    record.isMaster = Pages().IsSharedPage(page);
    record.side = Pages().GetPageSide(page);
    return record;
}

FixedRect GetPageBox(bool scaled) {
    FixedRect box{};
    Pages().GetPageFrame(walk.page, &box);
    const Fixed scale = scaled ? host->ConvertDoubleToFixed(ViewPixelsForPoint()) : kFixedOne;
    for (Fixed* side : {&box.top, &box.left, &box.bottom, &box.right})
        *side = host->MultiplyFixed(*side, scale);
    return box;
}

bool ExportPage() {
    CExportFilter& filter = *walk.filter;
    const FixedRect box = GetPageBox(true);
    const double scale = ViewPixelsForPoint() / walk.pageScale;
    walk.isInClipGroup = walk.closesPath = false;
    walk.leading = walk.pictured = 0;
    walk.characterSpacing = walk.wordSpacing = 0;

    filter.SetTransform(scale, 0, 0, -scale, 0, double(box.bottom - box.top) / kFixedOne);
    filter.SetLineState(nullptr);
    if (walk.port->writeStructure) {
        const PageInfoRecord record = GetPageRecord();
        filter.PageInfo(&record);
    }
    if (!DrawPage(box)) return false;
    if (walk.port->writeStructure) filter.PageInfo(nullptr);
    filter.FinishPage();
    return true;
}

void RestoreHooksIfAny() {
    walk.hookTable.RemoveHooks();
}

void ReinstallHooks() {
    RestoreHooksIfAny();
    walk.filter->InstallHooks(walk.hookTable);
}

bool HasUserCanceled() {
    if (!walk.isCanceled && host->IsUserCancel()) {
        walk.isCanceled = true;
        ClearErrors(); // what the export went on after is of no interest now
        PushError(kErrorCanceled);
    }
    return walk.isCanceled;
}
