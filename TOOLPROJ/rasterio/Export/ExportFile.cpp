#include "TOOLPROJ/rasterio/Export/Paths.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/Collect.h"

#include <cstdio>
#include <memory>

namespace {
// A document or a part of it, in the format of the request.
Status ExportScope(ExportRequest& request, int32_t scope, const int32_t* layers) {
    const ExportFormatRow* row = ExportRow(request.formatIndex);
    if (!row) return kNoFormatRow;
    if (row->options & kFormatOwnSource) return RunExportHandler(request);
    CollectedImage collected;
    if (const Status status = collected.CollectExportImage(scope, layers, *row)) return status;
    request.image = collected.image;
    request.mask = collected.mask;
    return RunExportHandler(request);
}
} // namespace

void SpecDeleter::operator()(FileSpec* spec) const {
    hostGlobals->hostServices->files->DisposeFileSpec(spec);
}

Status ExportFile(ExportFileParams& params) {
    ExportRequest request{.kind = ExportKind::Host, .formatIndex = params.row, .fileSpec = params.file};
    request.creation = params.keepContents;
    const Status status = ExportScope(request, params.scope, params.layers);
    params.status = status;
    params.result = status == kNoError ? kFileDone : status == kUserCanceled ? kFileCanceled : kFileNotBegun;
    if (params.result == kFileNotBegun && status != kFailedAndShown)
        std::snprintf(params.message, sizeof params.message, "%s", ExportFailureText(status).c_str());
    return status;
}

Status ExportToFile(ExportToFileParams& params) {
    const ExportScript& script = *params.script;
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    FileSpec* made = nullptr;
    Status status = script.path[0] ? files.NewFileSpec(&made) : Status(kBadFileName);
    const OwnedFileSpec file(made);
    if (status == kNoError) status = files.SetFileSpecPath(made, script.path);
    if (status == kNoError) {
        ExportRequest request{.kind = ExportKind::Script, .formatIndex = script.row, .fileSpec = made};
        request.options = script.optionsLength > 0 ? script.options : "";
        status = ExportScope(request, kExportPage, nullptr);
    }
    params.result = status;
    params.done = status == kNoError;
    return status;
}

Status WriteFileDirect(const WriteImageParams& params) {
    if (!ExportRow(params.row) || !params.image) return kNoFormatRow;
    ExportRequest request{.kind = ExportKind::ForModule, .formatIndex = params.row, .fileSpec = params.file};
    request.creation = params.keepContents;
    request.image = params.image;
    return RunExportHandler(request);
}

Status WriteTiffToOpenFile(HostFile* file, ImageRef image, int32_t row) {
    ExportRequest request{.kind = ExportKind::Append, .formatIndex = row, .openFile = file};
    request.image = image;
    return RunExportHandler(request);
}

Status ChooseExportFile(const FormatTexts& format, const char* name, int32_t titleId, OwnedFileSpec& file,
                        int32_t* creation) {
    const std::string extension = std::string(".") + format.extension;
    const std::string offered = name + extension;
    SaveFileDialogRecord dialog{};
    dialog.owner = host->GetActiveHostWindow();
    dialog.extension = extension.c_str();
    dialog.filter = format.filter;
    dialog.title = LoadResString(titleId);
    dialog.name = offered.c_str();
    dialog.type = FourCC("8BPS");
    dialog.creator = FourCC("KTV7");
    dialog.unused = 1;
    FileSpec* chosen = nullptr;
    if (const Status status = hostGlobals->hostServices->files->RunSaveFileDialog(&dialog, &chosen))
        return status;
    file.reset(chosen);
    if (creation) *creation = dialog.creation;
    return kNoError;
}

Status ExportFromMenu(int32_t row) {
    ExportRequest request{.kind = ExportKind::Menu, .formatIndex = row};
    OwnedFileSpec file;
    // The web formats ask after their preview, when it is known which one it is.
    if (ExportRow(row)->libraryFormat != kRouteWeb)
        if (const Status status = ChooseExportFile(FormatTexts(ExportRow(row)->filterTextId),
                                                   LoadResString(8009), 8011, file, &request.creation))
            return status;
    request.fileSpec = file.get();
    return ExportScope(request, kExportSelection, nullptr);
}

bool CanExportDocument() {
    if (!host->HasActiveDocument()) return false;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (int32_t i = 1; i <= pages.CountDocumentLayers(); ++i)
        if (pages.CountLayerObjects(pages.GetNthDocumentLayer(i)) > 0) return true;
    return false;
}
