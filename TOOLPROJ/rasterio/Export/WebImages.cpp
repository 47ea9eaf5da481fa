#include "TOOLPROJ/rasterio/Export/WebImages.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/Errors.h"

#include <strings.h>

Status WriteImageAsWebFormat(ExportRequest& request) {
    char extension[260];
    const Status status =
        hostGlobals->hostServices->files->SplitFileSpecPath(request.fileSpec, nullptr, nullptr, extension);
    if (status != kNoError) return status;
    if (strcasecmp(extension, ".gif") == 0) return kErrUnsupportedCompression; // no encoder yet
    request.formatIndex = FindExportRowByFormat(kRouteJpeg);
    return RunExportHandler(request);
}
