#include "TOOLPROJ/rasterio/Export/Export.h"

#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Progress.h"

static Status TellWhy(Status status) {
    if (status == kNoError || status == kUserCanceled || status == kFailedAndShown) return status;
    if (GetImageErrorText(status).empty())
        host->ReportError(status, LoadResString(232), nullptr);
    else
        host->ShowAlert(ExportFailureText(status).c_str(), LoadResString(5010), "", "");
    return kFailedAndShown;
}

static Status WriteInProgressWindow(const ExportFormatRow& row, ExportRequest& request) {
    const AcquiredSuite<ProgressSuite> progress("KT Progress Suite");
    if (!progress) return progress.status;
    request.progress = &*progress;
    const std::string title = request.kind == ExportKind::Append ? LoadResString(10001).GetResString()
                                                                 : WritingTitle(request.fileSpec);
    progress->OpenProgressWindow(title.c_str());
    const Status status = row.write(request);
    progress->HideProgress();
    request.progress = nullptr;
    if (status == kNoError && request.fileSpec)
        hostGlobals->hostServices->files->SetFileTypeCreator(request.fileSpec, FourCC("KTV7"),
                                                             FileTypeOf(row));
    return status;
}

Status RunExportHandler(ExportRequest& request) {
    const ExportFormatRow& row = *ExportRow(request.formatIndex);
    request.libraryFormat = row.libraryFormat;
    // The module's own encoders show their progress in the status line.
    const bool isRoute = row.libraryFormat >= kRouteAnimatedGif && row.libraryFormat <= kRouteJpeg;
    const Status status = isRoute ? row.write(request) : WriteInProgressWindow(row, request);
    return request.kind == ExportKind::Host ? status : TellWhy(status);
}
