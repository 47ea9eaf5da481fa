#include "TOOLPROJ/rasterio/Export/Export.h"

#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <strings.h>

// The web formats share a row; the name of the file says which one is meant.
static int32_t LibraryFormatOf(const ExportRequest& request) {
    const int32_t format = ExportRow(request.formatIndex)->libraryFormat;
    if (format == kRouteJpeg) return kImagingJpeg;
    if (format != kRouteWeb) return format;
    char extension[260];
    const Status status =
        hostGlobals->hostServices->files->SplitFileSpecPath(request.fileSpec, nullptr, nullptr, extension);
    return status == kNoError && strcasecmp(extension, ".gif") == 0 ? kImagingGif : kImagingJpeg;
}

static Status TellWhy(Status status) {
    if (status == kNoError || status == kUserCanceled || status == kFailedAndShown) return status;
    if (GetImageErrorText(status).empty())
        host->ReportError(status, LoadResString(232), nullptr);
    else
        host->ShowAlert(ExportFailureText(status).c_str(), LoadResString(5010), "", "");
    return kFailedAndShown;
}

Status RunExportHandler(ExportRequest& request) {
    const ExportFormatRow& row = *ExportRow(request.formatIndex);
    if (!row.write) return kErrUnsupportedCompression;
    const AcquiredSuite<ProgressSuite> progress("KT Progress Suite");
    if (!progress) return progress.status;
    request.progress = &*progress;
    request.libraryFormat = LibraryFormatOf(request);
    const std::string title = request.kind == ExportKind::Append ? LoadResString(10001).GetResString()
                                                                 : WritingTitle(request.fileSpec);
    progress->OpenProgressWindow(title.c_str());
    const Status status = row.write(request);
    progress->HideProgress();
    request.progress = nullptr;
    if (status == kNoError && request.fileSpec)
        hostGlobals->hostServices->files->SetFileTypeCreator(request.fileSpec, FourCC("KTV7"),
                                                             FileTypeOf(row));
    return request.kind == ExportKind::Host ? status : TellWhy(status);
}
