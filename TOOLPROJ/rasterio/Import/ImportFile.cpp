#include "TOOLPROJ/rasterio/Import/Paths.h"

#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/ImageRange.h"
#include "TOOLPROJ/rasterio/Import/Placement.h"

#include <cstdio>

static Status PlaceAll(ImportRequest& request) {
    if (const Status status = GetImageRange(request)) return status;
    for (request.currentImage = request.firstImage; request.currentImage <= request.lastImage;
         ++request.currentImage) {
        Status status = ReadImage(request);
        ObjectRef object;
        if (status == kNoError) status = PlaceImageAsPaintObject(request, {}, object);
        if (status != kNoError) return status;
    }
    return kNoError;
}

int32_t ImportFile(ImportFileParams& params) {
    ImportRequest request{.kind = params.ImportMode() == kImportIntoDocument ? ImportKind::Place
                                                                             : ImportKind::Open,
                          .formatIndex = params.row,
                          .fileSpec = params.file};
    const Status status = ImportRow(params.row) ? PlaceAll(request) : kNoFormatRow;
    params.status = status;
    params.result = status == kNoError           ? kFileDone
                    : status == kUserCanceled    ? kFileCanceled
                    : status == kWrongFileFormat ? kFileNotRecognised
                                                 : kFileFailed;
    if (params.result == kFileFailed || params.result == kFileNotRecognised)
        std::snprintf(params.message, sizeof params.message, "%s", ImportFailureText(status).c_str());
    return params.result;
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
