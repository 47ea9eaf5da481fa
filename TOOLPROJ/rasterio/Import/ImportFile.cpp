#include "TOOLPROJ/rasterio/Import/Paths.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/Placement.h"

#include <algorithm>
#include <cstdio>

// A GIF picture is the page, also where its first frame covers only a part of it.
static void FitPageToGif(const ImportRequest& request) {
    if (request.frames.empty() || request.lastImage > 1) return;
    const auto length = [](int32_t whole, Fixed start, int16_t pixels) {
        return std::min(std::max(whole, start / kFixedOne + uint16_t(pixels)), kMostImageSide) * kFixedOne;
    };
    const GifFrame& frame = request.frames[0];
    hostGlobals->hostServices->documents->SetDocumentSize(
        length(request.screenWidth, request.left, frame.width),
        length(request.screenHeight, request.top, frame.height));
}

int32_t ImportFile(ImportFileParams& params) {
    ImportRequest request{.kind = params.ImportMode() == kImportIntoDocument ? ImportKind::Place
                                                                             : ImportKind::Open,
                          .formatIndex = params.row,
                          .fileSpec = params.file};
    std::vector<ObjectRef> placed;
    const Status status = ImportRow(params.row) ? PlaceFile(request, {}, placed) : kNoFormatRow;
    if (status == kNoError && request.kind == ImportKind::Open) FitPageToGif(request);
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
