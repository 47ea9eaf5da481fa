#include "TOOLPROJ/Export/Frame/EXFILTER.h"

#include "TOOLPROJ/Export/Frame/ZVGATE.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {
constexpr Checker Check{"EXFILTER"};
} // namespace

bool CExportFilter::RegisterFormat(FileFormatRecord& format) {
    CompleteFormatRecord(format);
    return host->RegisterExportFormat(&format);
}

void CExportFilter::CompleteFormatRecord(FileFormatRecord& format) {
    format.hasOptions = 0;
    format.options[0] = 0;
}

bool CExportFilter::CreateViewBuffer(RendererRef* buffer) {
    constexpr int32_t kForPages = 0, kWithoutTransparency = 4, kQuality = 3;
    const ViewDrawSuite& suite = *hostGlobals->hostServices->viewDraw;
    const AIExportOptions& options = GetExportOptions();
    const int32_t kind = options.ignoreTransparency ? kWithoutTransparency : kForPages;
    if (suite.CreateRenderer(buffer, kind, options.OutputPrecisionDPI()) != kNoError) return false;
    suite.SetRendererMode(*buffer, 0);
    suite.SetRendererQuality(*buffer, kQuality);
    return true;
}

bool CExportFilter::ExportDocument(ExportFileParams& request, void* given) {
    AIExportOptions& options = GetExportOptions();
    options.currentPageOnly = request.scope == kExportCurrentPage;
    options.scopeFlag = request.scope == kExportSelection;
    if (!PrepareExportOptions(given)) return false;
    const WaitCursor waiting;
    const std::unique_ptr<ExportFile> file = CreateExportFile(request);
    if (!file) return false;
    {
        OrvaneGate gate(*this, options);
        if (!gate.OpenExportGate() || !file->Open() || !ExportPages(request, *file, gate)) return false;
    }
    SetTypeAndCreator(request.file);
    return file->Finish();
}

bool CExportFilter::ExportPages(const ExportFileParams& request, ExportFile& file, OrvaneGate& gate) {
    const PageRef current = Pages().GetCurrentPage();
    int32_t first = 1, count = file.TakesEveryPage() ? OrvaneGate::CountExportPages() : 1;
    if (count > 1 && GetExportOptions().currentPageOnly) {
        const int32_t number = Pages().GetPageEntryIndex(kOrdinaryPages, current);
        if (Check(number, "Cannot find the curent page!")) first = number;
        count = 1;
    }
    progressBase = 6;
    progressSpan = 46.0F / float(count);
    const OnExit comeBack([current] { Pages().SetCurrentPage(current); });
    for (int32_t number = first; number < first + count; ++number) {
        const PageRef page = Pages().GetPageEntry(kOrdinaryPages, number);
        if (page && count > 1) Pages().SetCurrentPage(page);
        gate.SelectExportPage(number);
        if (!ExportPage(request, file, gate, number)) return false;
    }
    return true;
}
