#include "TOOLPROJ/rasterio/Import/Paths.h"

#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/Placement.h"

#include <cstdio>

int32_t ImportFile(ImportFileParams& params) {
    ImportRequest request{.kind = params.ImportMode() == kImportIntoDocument ? ImportKind::Place
                                                                             : ImportKind::Open,
                          .formatIndex = params.row,
                          .fileSpec = params.file};
    std::vector<ObjectRef> placed;
    const Status status = ImportRow(params.row) ? PlaceFile(request, {}, placed) : kNoFormatRow;
    params.status = status;
    params.result = status == kNoError             ? kFileDone
                    : status == kUserCanceled      ? kFileCanceled
                    : status == kErrBadImageFormat ? kFileNotRecognised
                                                   : kFileFailed;
    if (params.result == kFileFailed || params.result == kFileNotRecognised)
        std::snprintf(params.message, sizeof params.message, "%s", ImportFailureText(status).c_str());
    return status;
}

Status ReadFileDirect(FileSpec* file, int32_t row, ImageRef& image) {
    image = nullptr;
    if (!ImportRow(row)) return kNoFormatRow;
    ImportRequest request{.kind = ImportKind::ForModule, .formatIndex = row, .fileSpec = file};
    const Status status = ReadImage(request);
    DisposeMask(request);
    image = request.imageDoc;
    return status;
}
