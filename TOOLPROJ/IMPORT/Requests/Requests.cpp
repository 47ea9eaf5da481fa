// The requests that have something read: the host's, and those of other modules. What the TIFF filter gives
// up is passed on to the raster module.
#include "Platform/GraphicsFilters/Interface.h"
#include "TOOLPROJ/IMPORT/FtTool.h"
#include "TOOLPROJ/IMPORT/Importers/Drawings.h"
#include "TOOLPROJ/IMPORT/Importers/EpsfImp.h"
#include "TOOLPROJ/IMPORT/Importers/TiffAcq.h"
#include "TOOLPROJ/IMPORT/Importers/pptImp.h"
#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Requests/ImportMessage.h"
#include "TOOLPROJ/IMPORT/Requests/WaitCursor.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstring>

using namespace import;

namespace {
constexpr int32_t kQueryEps = 1, kQueryTiff = 2, kQueryReading = 1;

std::unique_ptr<CImpBase> CreateImporter(const FilterTableRow& row) {
    if (row.Is("AI")) return std::make_unique<CAIImport>();
    if (row.Is("PDF")) return std::make_unique<CPDFImport>();
    if (row.Is("TIF")) return std::make_unique<CTiffAcquire>();
    if (row.Is("CDR") || row.Is("CMX")) return std::make_unique<CCdrCmxImport>();
    if (row.Is("PPT")) return std::make_unique<CPowerPointImp>();
    return std::make_unique<CImport>();
}

// Sends a request on with the raster module's own row for TIFF files. False when that has none.
template <class Request> bool LendToRasterio(uint32_t message, Request& request) {
    FileFormatQuery query{kQueryTiff, kQueryReading, 0};
    if (CToolGate::CallToolByCode(kToolCodeRasterio, kMsgQueryFileFormat, &query) == -1 || !query.row)
        return false;
    const ReplacedValue row(request.row, query.row);
    CToolGate::CallToolByCode(kToolCodeRasterio, message, &request);
    return true;
}

// The raster module's result and message stand when it has taken the request.
bool ImportThroughRasterio(ImportFileParams& request) {
    return LendToRasterio(kMsgImportFile, request);
}

void ShowImportedDocument() {
    const DocumentRef document = suites.documentSuite->GetCurrentDocument();
    if (!document) return;
    CheckDocumentParams check{};
    CToolGate::CallToolByCode(kToolCodeChecker, kMsgCheckImportedDocument, &check);
    if (!check.wasCancelled && hostGlobals->currentDocument) {
        const ReplacedValue imported(hostGlobals->currentDocument->wasImported, true);
        host->UpdateDocumentAfterImport();
    }
    suites.documentSuite->SetCurrentDocument(document);
    suites.pageSuite->SetCurrentPage(suites.pageSuite->GetNthPage(1));
}

void FinishImport(ImportFileParams& request, int32_t filterResult) {
    char message[sizeof request.message];
    request.result = ConcludeImport(filterResult, message);
    if (request.result == kFileFailed) std::strcpy(request.message, message);
}

bool IsLeftToRasterio(int32_t filterResult) {
    return filterResult == kFilterGaveUp && GetImportStatus() != kFileCanceled;
}
} // namespace

void CZVIOFilterTool::OnImportFile(ImportFileParams& request) {
    request.result = kFileFailed; // until it is known better
    const SavedCursor cursor;
    CImportMessage message(request.row);
    message.SetMessageFile(request.file);
    cursor.ShowWaitCursor();
    const FilterTableRow* row = message.ResolveImportFilter();
    if (!row) {
        request.result = kFileNotRecognised;
        return;
    }
    const ReplacedValue isPdf(importingPdf, row->Is("PDF"));
    std::unique_ptr<CImpBase> importer = CreateImporter(*row);
    if (auto* drawing = dynamic_cast<CImport*>(importer.get());
        drawing && request.ImportMode() == kImportIntoDocument)
        drawing->targetDocument = request.document;
    const int32_t result = message.Run(*importer);
    importer.reset(); // takes its segments and clip regions out of the document
    if (!(row->Is("TIF") && IsLeftToRasterio(result) && ImportThroughRasterio(request)))
        FinishImport(request, result);
    if (request.result == kFileDone) ShowImportedDocument();
}

void CZVIOFilterTool::OnQueryFileFormat(FileFormatQuery& query) {
    const bool asksForEps = query.kind == kQueryEps && (query.direction & kQueryReading);
    query.row = asksForEps ? FindInstalledRow("EPS") + 1 : 0;
}

void CZVIOFilterTool::OnReadFileDirect(ReadImageParams& request) {
    CImportMessage message(request.row);
    message.SetMessageFile(request.file);
    if (!message.ResolveImportFilter()) return;
    CTiffProxyAcquire acquirer;
    const int32_t result = message.Run(acquirer);
    request.image = acquirer.TakeImage();
    if (IsLeftToRasterio(result)) LendToRasterio(kMsgReadFileDirect, request);
}

void CZVIOFilterTool::OnWriteFileDirect(WriteImageParams& request) {
    CToolGate::CallToolByCode(kToolCodeRasterio, kMsgWriteFileDirect, &request);
}

void CZVIOFilterTool::OnReadTiffRange(ReadTiffRangeParams& request) {
    request.status = kFileFailed;
    SetFilterStreamRange({request.file, request.offset, request.length});
    const OnExit clearRange([] { SetFilterStreamRange({}); });
    CImportMessage message(FindInstalledRow("TIF") + 1);
    if (!message.ResolveImportFilter()) return;
    CTiffProxyAcquire acquirer;
    const int32_t result = message.Run(acquirer);
    request.image = acquirer.TakeImage();
    if (request.image) request.status = kFileDone;
    if (IsLeftToRasterio(result)) CToolGate::CallToolByCode(kToolCodeRasterio, kMsgReadTiffRange, &request);
}

void CZVIOFilterTool::OnFlattenEpsObject(FlattenEpsParams& request) {
    CImportMessage message(FindFilterRow("EPS") + 1);
    if (request.object == kNoObject) return;
    request.status = kFileFailed; // until it is known better
    FileSpec* made = nullptr;
    if (!message.ResolveImportFilter() || suites.fileSystemSuite->NewFileSpec(&made) != kNoError) return;
    const OwnedFileSpec file(made);
    if (suites.fileSystemSuite->SetFileSpecPath(made, request.path) != kNoError) return;
    message.SetMessageFile(made);

    FixedRect bounds{};
    ObjectPlace place{};
    host->GetObjectLocalBounds(request.object, &bounds);
    suites.pageSuite->FindObjectPlace(suites.pageSuite->GetCurrentPage(), request.object, &place);
    CEpsfFlatImport importer(bounds, place);
    importer.targetDocument = suites.documentSuite->GetCurrentDocument();
    int32_t result = message.Run(importer);
    // Nothing would be left in the object's place.
    if (result == 0 && !importer.HasResult()) result = kFilterDamagedFile;
    request.status = ConcludeImport(result, request.message);
    if (request.status == kFileDone) importer.Replace(request.object);
}
