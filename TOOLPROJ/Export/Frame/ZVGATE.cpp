#include "TOOLPROJ/Export/Frame/ZVGATE.h"

#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {
constexpr Checker Check{"ZVGATE"};
constexpr int32_t kOutputToWindow = 0, kOutputToExporter = 3;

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
} // namespace

bool OrvaneGate::OpenExportGate() {
    if (!Check(!open, "NULL == m_pExportFilter") || !Check(hostGlobals->currentView, "DOCGLOBALS"))
        return false;
    open = this;
    const ViewDrawProcs& procs = gCurrentProcs();
    documentState = Documents().SaveDocumentState();
    procs.SetViewOutputKind(kOutputToExporter);
    procs.GetViewScale(&scaleH, &scaleV);
    const Fixed scale = host->ConvertDoubleToFixed(Scale());
    procs.SetViewScale(scale, scale);
    procs.GetViewOrigin(&origin);
    procs.SetViewOrigin({0, 0});
    if (!m_pExportFilter.CreateViewBuffer(&m_pViewBuffer)) return false;
    m_pExportFilter.InstallHooks(bypasses);
    return true;
}

void OrvaneGate::CloseExportGate() {
    if (open != this) return;
    open = nullptr;
    bypasses.Restore();
    if (m_pViewBuffer) DrawSuite().DisposeRenderer(m_pViewBuffer);
    const ViewDrawProcs& procs = gCurrentProcs();
    procs.SetViewOrigin(origin);
    procs.SetViewScale(scaleH, scaleV);
    Documents().RestoreDocumentState(documentState);
    procs.SetViewOutputKind(kOutputToWindow);
}

int32_t OrvaneGate::CountExportPages() {
    return Pages().CountPages();
}

void OrvaneGate::SelectExportPage(int32_t number) {
    m_iCurrentPageId = Pages().GetNthPage(number);
}

bool OrvaneGate::DrawPage(const FixedRect& frame) {
    gUtilProcs().BeginViewDrawing();
    const OnExit end(gUtilProcs().EndViewDrawing);
    if (!m_pExportFilter.BeginPage(m_iCurrentPageId)) return false;
    if (m_pExportOptions.scopeFlag)
        host->DrawSelection(0);
    else if (DrawSuite().DrawPageArea(m_pViewBuffer, m_iCurrentPageId, &frame, 0, 0) != kNoError)
        return false;
    return m_pExportFilter.EndPage(m_iCurrentPageId);
}

bool OrvaneGate::ExportCurrentPage() {
    Check(bool(m_iCurrentPageId), "m_iCurrentPageId != INVALIDPAGEID");
    FixedRect frame{};
    Pages().GetPageFrame(m_iCurrentPageId, &frame);
    m_pExportFilter.SetPageMatrix({Scale(), 0, 0, -Scale(), 0, double((frame.bottom - frame.top) >> 16)});
    m_pExportFilter.SetPen(nullptr);
    m_pExportFilter.PageInfo(DescribePage(m_iCurrentPageId));
    if (!DrawPage(frame)) return false;
    m_pExportFilter.EndPageExport();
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
