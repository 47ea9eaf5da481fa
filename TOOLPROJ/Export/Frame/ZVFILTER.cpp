#include "TOOLPROJ/Export/Frame/ZVFILTER.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr Checker Check{"ZVFILTER"};
constexpr int32_t kRefused = -1;
constexpr int32_t kScriptedSave = 2;

const StatusSuite& StatusDisplay() {
    return *hostGlobals->hostServices->status;
}
} // namespace

void SetExportProgress(int32_t percent) {
    Check(percent >= 0 && percent <= 100, "Invalid progress value!");
    StatusDisplay().SetStatusProgress(std::clamp(percent, 0, 100), 100);
}

int32_t OrvaneFilter::HandleMessage(const ToolCall& call) {
    switch (call.message) {
    case kMsgInstall:
        return Register();
    case kMsgExportToFile: {
        auto* const request = static_cast<ExportToFileParams*>(call.params);
        if (!request) return kRefused;
        request->result = ExportByScript(*request);
        request->done = request->result == 0;
        return request->result;
    }
    case kMsgExportForTool: {
        const auto& request = *static_cast<ExportForToolParams*>(call.params);
        return ExportInto(request.file,
                          request.scope == kExportCurrentPage ? kExportCurrentPage : kExportPage,
                          request.options);
    }
    case kMsgImportFile:
        return Import(*static_cast<ImportFileParams*>(call.params));
    case kMsgExportFile:
        return RunExportMessage(*static_cast<ExportFileParams*>(call.params), nullptr);
    case kMsgDrawFilePreview:
        return 1;
    }
    return 0;
}

void OrvaneFilter::SetTypeAndCreator(const FileSpec* file) {
    Files().SetFileTypeCreator(file, FourCC("MSIE"), FourCC("TEXT"));
}

int32_t OrvaneFilter::RunExportMessage(ExportFileParams& request, void* options) {
    const OnExit keepDocument([document = Documents().GetCurrentDocument()] {
        if (!Check(Documents().GetCurrentDocument() == document,
                   "Current document has been changed during the export!!"))
            Documents().SetCurrentDocument(document);
    });
    request.result = kFileFailed;
    StatusProgress progress{};
    progress.end = 100;
    StatusDisplay().BeginStatusProgress(&progress);
    const OnExit endProgress(StatusDisplay().EndStatusProgress);
    request.result = ExportDocument(request, options) ? kFileDone : kFileNotFinished;
    SetExportProgress(100);
    if (request.result != kFileDone) request.message[0] = 0;
    return request.result;
}

int32_t OrvaneFilter::ExportInto(FileSpec* file, int32_t scope, void* options) {
    ExportFileParams request{};
    request.file = file;
    request.scope = scope;
    return RunExportMessage(request, options);
}

int32_t OrvaneFilter::ExportByScript(const ExportToFileParams& request) {
    if (!Check(request.kind == kScriptedSave, "Action not supported!") ||
        !Check(request.script, "Invalid data pointer!"))
        return kRefused;
    AnyBlock data;
    if (const int32_t error = SaveDocument(*request.script, &data)) return error;
    const OwnedBlock<uint8_t> options(data);
    FileSpec* file = nullptr;
    if (!Check(Files().NewFileSpec(&file) == kNoError, "NewFileSpec failed!")) return kRefused;
    const OnExit dispose([file] { Files().DisposeFileSpec(file); });
    if (!Check(Files().SetFileSpecPath(file, request.script->path) == kNoError, "SetFileSpecName failed!"))
        return kRefused;
    return ExportInto(file, kExportPage, static_cast<uint8_t*>(options));
}

int32_t OrvaneFilter::Import(ImportFileParams& request) {
    if (!CanImport()) return 0;
    request.result = ImportDocument(request) ? kFileDone : kFileNotFinished;
    if (request.result != kFileDone) request.message[0] = 0;
    return request.result;
}

void OrvaneFilter::Notify(int32_t message, int32_t amount) {
    if (message != kWorkDone) return;
    workRemaining -= amount;
    if (workRemaining < 0 || workRemaining >= workTotal) return;
    const auto step = int32_t(float(workTotal - workRemaining) * progressSpan / float(workTotal));
    if (std::exchange(lastStep, step) != step) SetExportProgress(int32_t(progressBase) + step);
}

int32_t OrvaneFilter::Register() {
    FileFormatRecord format{
        kToolCodeExport, 1, "*.html;*.htm", 1, "MYEX (*.MEX;*.MYEX)", "", "mex", 2, 0xA880, 1, ""};
    return RegisterFormat(format) && RegisterFormatDone(format) ? 0 : kRefused;
}

int32_t OrvaneFilter::SaveDocument(const ExportScript&, AnyBlock* filterData) {
    Check(false, "SaveDocument Action is not supported for this format!");
    *filterData = nullptr;
    return kRefused;
}
