#include "TOOLPROJ/kits/exportfilter/ExportFilter.h"

#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/Messages.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>

namespace {
// In percent of the progress display.
constexpr float kPagesBegin = 6, kShareOfPages = 46;

void ShowPageStep(int32_t message, int32_t page) {
    SetExportProgressText(FormatMessage(MessageText(message), std::to_string(page)).c_str());
}
} // namespace

bool CExportFilter::RegisterExport(FileFormatRecord& record) {
    FillFormatDefaults(record);
    return host->RegisterExportFormat(&record);
}

bool CExportFilter::CreateRenderContext(RendererRef* renderer) {
    const ExportPortRecord usual;
    return CreateRenderer(renderer, usual.portFlags, usual.resolution, usual.colorModel);
}

bool CExportFilter::CreateRenderer(RendererRef* renderer, int32_t kind, int32_t resolution, int32_t quality) {
    const ViewDrawSuite& suite = *hostGlobals->hostServices->viewDraw;
    if (suite.CreateRenderer(renderer, kind, resolution) != kNoError) return false;
    suite.SetRendererMode(*renderer, 0);
    suite.SetRendererQuality(*renderer, quality);
    return true;
}

bool CExportFilter::RunExport(ExportFileParams& request, const void* options) {
    GetPortRecord().currentPageOnly = request.scope == kExportCurrentPage;
    if (!Prepare(options)) return false;
    host->BeginWaitCursor();
    const OnExit endWait(host->EndWaitCursor);
    outputDocument = CreateOutputDocument(request);
    if (!outputDocument) return false;

    bool isWritten = false;
    const OnExit end([&] {
        if (!isWritten && GetLatestError() != kErrorFileExists) outputDocument->Discard();
        outputDocument.reset();
        pageObject = nullptr;
        urlList = {};
    });
    isWritten = WriteDocument(request) && outputDocument->WriteAndClose();
    return isWritten;
}

bool CExportFilter::WriteDocument(ExportFileParams& request) {
    BeginExport();
    bool isDone;
    {
        const OnExit end(EndPageWalk);
        if (!BeginPageWalk(*this) || !outputDocument->Open()) return false;
        isDone = WritePages(request);
    }
    EndExport();
    return isDone;
}

bool CExportFilter::WritePages(ExportFileParams& request) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const PageRef current = pages.GetCurrentPage();
    const bool acceptsSeveral = outputDocument->AcceptsSeveralPages();
    const bool onlyCurrent = acceptsSeveral && GetPortRecord().currentPageOnly;
    const int32_t count = acceptsSeveral && !onlyCurrent ? GetPageCount() : 1;
    progress = kPagesBegin;
    pageShare = kShareOfPages / float(std::max(count, 1));
    if (count == 1) {
        const int32_t number =
            onlyCurrent ? std::max(pages.GetPageEntryIndex(kOrdinaryPages, current), 1) : 1;
        SelectPage(number);
        return WritePage(request, number);
    }

    const OnExit turnBack([&] {
        if (current) pages.SetCurrentPage(current);
    });
    for (int32_t number = 1; number <= count; ++number) {
        if (!PageHasExportableLayer(number)) continue;
        if (const PageRef page = pages.GetPageEntry(kOrdinaryPages, number)) pages.SetCurrentPage(page);
        SelectPage(number);
        if (!WritePage(request, number)) return false;
    }
    return true;
}

bool CExportFilter::ExportPageStep(ExportFileParams& request, int32_t number) {
    ShowPageStep(kPageIsConverted, number);
    SetExportProgress(int32_t(progress));
    bool isDone = outputDocument->ConvertPage(number, request, pageObject);
    if (isDone) {
        ShowPageStep(kPageIsSaved, number);
        isDone = outputDocument->SavePage(number, pageObject);
    }
    if (pageObject) outputDocument->ReleasePageObject(pageObject);
    progress += pageShare;
    SetExportProgress(int32_t(progress));
    return isDone;
}

const char* CExportFilter::GetObjectUrl(ObjectRef object, int32_t key) {
    if (urlList.object != object) urlList = BuildUrlList(object);
    return FindUrl(urlList, key);
}
