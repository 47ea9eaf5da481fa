#include "TOOLPROJ/Export/Frame/ZVGATE.h"

#include "TOOLPROJ/kits/owners/Scopes.h"

OrvaneGate gate;

namespace {
constexpr Checker Check{"ZVGATE"};
constexpr int32_t kOutputToWindow = 0, kOutputToExporter = 3;

// The view before the gate opened.
struct {
    int32_t documentState;
    Fixed scaleH, scaleV;
    ZVFixedPoint origin;
} saved;

double Scale() {
    return gate.m_pExportOptions->OutputPrecisionDPI() / 72.0;
}
const ViewDrawSuite& DrawSuite() {
    return *hostGlobals->hostServices->viewDraw;
}

ExportPageInfo DescribePage(PageRef page) {
    ExportPageInfo info{};
    Pages().GetPageName(page, info.name);
    Pages().GetPageRulerOrigin(page, &info.rulerOriginH, &info.rulerOriginV);
    info.isEditable = Pages().IsPageEditable(page);
    info.isShared = Pages().IsSharedPage(page);
    info.side = Pages().GetPageSide(page);
    return info;
}

bool DrawPage(PageRef page, const FixedRect& frame) {
    gUtilProcs().BeginViewDrawing();
    const OnExit end(gUtilProcs().EndViewDrawing);
    if (!gate.m_pExportFilter->BeginPage(page)) return false;
    if (gate.m_pExportOptions->scopeFlag)
        host->DrawSelection(0);
    else if (DrawSuite().DrawPageArea(gate.m_pViewBuffer, page, &frame, 0, 0) != kNoError)
        return false;
    return gate.m_pExportFilter->EndPage(page);
}
} // namespace

bool OpenExportGate(CExportFilter& filter, const AIExportOptions& options) {
    if (!Check(!gate.m_pExportFilter, "NULL == m_pExportFilter") ||
        !Check(hostGlobals->currentView, "DOCGLOBALS"))
        return false;
    gate.m_pExportOptions = &options;
    const ViewDrawProcs& procs = gCurrentProcs();
    saved.documentState = Documents().SaveDocumentState();
    procs.SetViewOutputKind(kOutputToExporter);
    procs.GetViewScale(&saved.scaleH, &saved.scaleV);
    const Fixed scale = host->ConvertDoubleToFixed(Scale());
    procs.SetViewScale(scale, scale);
    procs.GetViewOrigin(&saved.origin);
    procs.SetViewOrigin({0, 0});
    if (!filter.CreateViewBuffer(&gate.m_pViewBuffer)) {
        CloseExportGate();
        return false;
    }
    filter.InstallHooks(gate.bypasses);
    gate.m_pExportFilter = &filter;
    return true;
}

void CloseExportGate() {
    gate.m_pExportFilter = nullptr;
    gate.m_pExportOptions = nullptr;
    gate.bypasses.Restore();
    if (gate.m_pViewBuffer) DrawSuite().DisposeRenderer(std::exchange(gate.m_pViewBuffer, {}));
    const ViewDrawProcs& procs = gCurrentProcs();
    procs.SetViewOrigin(saved.origin);
    procs.SetViewScale(saved.scaleH, saved.scaleV);
    Documents().RestoreDocumentState(saved.documentState);
    procs.SetViewOutputKind(kOutputToWindow);
}

int32_t CountExportPages() {
    return Pages().CountPages();
}

void SelectExportPage(int32_t number) {
    gate.m_iCurrentPageId = Pages().GetNthPage(number);
}

bool ExportCurrentPage() {
    const PageRef page = gate.m_iCurrentPageId;
    Check(bool(page), "m_iCurrentPageId != INVALIDPAGEID");
    CExportFilter& filter = *gate.m_pExportFilter;
    FixedRect frame{};
    Pages().GetPageFrame(page, &frame);
    filter.SetPageMatrix({Scale(), 0, 0, -Scale(), 0, double((frame.bottom - frame.top) >> 16)});
    filter.SetPen(nullptr);
    filter.PageInfo(DescribePage(page));
    if (!DrawPage(page, frame)) return false;
    filter.EndPageExport();
    return true;
}

PageTransform GetCurrentTransform() {
    const ViewSettings& port = gCurrentPort();
    PageTransform transform;
    if (!port.hasMatrix && !port.hasAxes) return transform;
    Matrix matrix = port.hasAxes ? port.axes : port.matrix;
    if (port.hasAxes && port.hasMatrix) host->ConcatMatrix(&matrix, &port.matrix);
    host->ConvertMatrixToDoubles(&matrix, transform.m);
    return transform;
}
