#include "TOOLPROJ/kits/exportfilter/OrvaneFilter.h"

#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"
#include "TOOLPROJ/kits/exportfilter/Support/Suites.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <cstdio>
#include <new>

namespace {
constexpr int32_t kPagesForReading = 2; // the kind of the format, and of a scripted request for it

ExportFileParams RequestFor(FileSpec* file, int32_t scope) {
    ExportFileParams request{};
    request.file = file;
    request.scope = scope;
    return request;
}

// The result of a failure that the user knows of is that of success; the status tells the two apart.
Status StatusOfFailure() {
    return GetError(1) == kErrorCanceled   ? kUserCanceled
           : GetError(1) == kErrorNoMemory ? kOutOfMemory
                                           : kFileError;
}
} // namespace

void SetExportProgress(int32_t percent) {
    hostGlobals->hostServices->status->SetStatusProgress(std::clamp(percent, 0, 100), 100);
}

void SetExportProgressText(const char* text) {
    hostGlobals->hostServices->status->SetStatusText(text);
}

OrvaneFilter::~OrvaneFilter() {
    ReleaseFilterSuites();
}

int32_t OrvaneFilter::HandleFilterMessage(uint32_t message, void* params) {
    ClearErrors();
    switch (message) {
    case kMsgInstall:
        return Register() ? 0 : -1;
    case kMsgExportToFile:
        return HandleExportToFile(static_cast<ExportToFileParams*>(params));
    case kMsgExportForTool:
        return ExportForTool(*static_cast<ExportForToolParams*>(params));
    case kMsgImportFile:
        return HandleImportFile(*static_cast<ImportFileParams*>(params));
    case kMsgExportFile:
        return ExportFile(*static_cast<ExportFileParams*>(params), nullptr);
    case kMsgDrawFilePreview:
        return 1;
    }
    return 0;
}

bool OrvaneFilter::Register() {
    FileFormatRecord record{};
    record.owner = format.toolCode;
    record.hasPattern = 1;
    record.row = 1;
    record.kind = kPagesForReading;
    record.flags = format.flags;
    std::snprintf(record.filePattern, sizeof record.filePattern, "%s", format.pattern);
    std::snprintf(record.displayName, sizeof record.displayName, "%s", format.displayName);
    std::snprintf(record.extension, sizeof record.extension, "%s", format.extension);
    return RegisterExport(record) && RegisterImport(record);
}

bool OrvaneFilter::Import(ImportFileParams&) {
    return PushError(kErrorNotSupported, "File Import");
}

void OrvaneFilter::EndImport() {
    ReleaseFilterSuites();
}

bool OrvaneFilter::Export(ExportFileParams&, const void*) {
    return PushError(kErrorNotSupported, "File Export");
}

int32_t OrvaneFilter::HandleImportFile(ImportFileParams& request) {
    if (!BeginImport()) return 0;
    request.result = kFileDone;
    if (!Import(request)) FinishWithErrorReport(request.result, request.message);
    EndImport();
    return request.result;
}

int32_t OrvaneFilter::ExportFile(ExportFileParams& request, const void* options) {
    const HostServices& services = *hostGlobals->hostServices;
    const DocumentRef document = services.documents->GetCurrentDocument();
    StatusProgress display{};
    display.end = 100;
    services.status->BeginStatusProgress(&display);
    bool isWritten = false;
    try {
        isWritten = Export(request, options);
    } catch (const std::bad_alloc&) {
        PushError(kErrorNoMemory);
    }
    SetExportProgress(100);

    request.result = kFileDone;
    request.status = isWritten ? kNoError : StatusOfFailure();
    if (isWritten)
        services.files->SetFileTypeCreator(request.file, format.fileCreator, format.fileType);
    else
        FinishWithErrorReport(request.result, request.message);
    services.status->EndStatusProgress();
    ReleaseFilterSuites();
    if (services.documents->GetCurrentDocument() != document)
        services.documents->SetCurrentDocument(document);
    return request.result;
}

int32_t OrvaneFilter::HandleExportToFile(ExportToFileParams* request) {
    if (!request) return kFileFailed;
    request->done = 0;
    const bool isServed = request->kind == kPagesForReading && request->script;
    return request->result = isServed ? ExportToFileWithOptions(*request) : kFileFailed;
}

int32_t OrvaneFilter::ExportToFileWithOptions(ExportToFileParams& request) {
    OwnedBlock<char> options;
    if (const Status status = GetExportOptions(*request.script, options.Receive())) return status;
    const OwnedFileSpec file = FileSpecOfPath(request.script->path);
    if (!file) return kFileFailed;
    ExportFileParams substitute = RequestFor(file.get(), kExportPage);
    const int32_t result = ExportFile(substitute, static_cast<const char*>(options));
    request.done = substitute.status == kNoError;
    return result;
}

int32_t OrvaneFilter::ExportForTool(const ExportForToolParams& request) {
    ExportFileParams substitute =
        RequestFor(request.file, request.scope == kExportCurrentPage ? kExportCurrentPage : kExportPage);
    return ExportFile(substitute, request.options);
}
