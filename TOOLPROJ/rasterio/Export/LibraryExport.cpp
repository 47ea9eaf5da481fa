// The formats that the imaging library writes: it asks for the header and for each row.
#include "TOOLPROJ/rasterio/Export/Writers.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/kits/owners/Files.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/CmykTiff.h"
#include "TOOLPROJ/rasterio/Export/FileRows.h"
#include "TOOLPROJ/rasterio/Export/Options.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <cmath>

namespace {
struct LibraryWriteContext {
    const ExportRequest& request;
    FileRows rows;
    Status failure = kNoError;

    int32_t Fail(Status status) {
        failure = status;
        return status;
    }
};

// A resolution that was read from a file isn't a whole number, and goes back as the number it was there.
LONG PixelsPerMeter(Fixed resolution) {
    if (resolution == 0) return 2834;
    const double inches = double(resolution) / kFixedOne / 72;
    return resolution % kFixedOne ? LONG(std::lround(inches * 2834)) : LONG(inches * 2834.64);
}

int32_t ProvideImageHeader(void* data, BITMAPINFOHEADER* header, uint8_t* colorTable) {
    const LibraryWriteContext& context = *static_cast<LibraryWriteContext*>(data);
    const ImageDoc& image = *context.request.image;
    const ImageMode mode = context.rows.mode;
    *header = {};
    header->biSize = sizeof *header;
    header->biWidth = image.width;
    header->biHeight = image.height;
    header->biPlanes = 1;
    header->biBitCount = mode == kBitmapMode ? 1 : mode == kRgbMode || mode == kLabMode ? 24 : 8;
    if (mode == kLabMode) header->biCompression = kImagingLab;
    header->biXPelsPerMeter = PixelsPerMeter(image.hResolution);
    header->biYPelsPerMeter = PixelsPerMeter(image.vResolution);
    auto* colors = reinterpret_cast<RGBQUAD*>(colorTable);
    if (mode == kBitmapMode) {
        header->biClrUsed = 2;
        colors[0] = {255, 255, 255, 0};
        colors[1] = {0, 0, 0, 0};
    } else if (header->biBitCount == 8) {
        header->biClrUsed = 256;
        for (int32_t i = 0; i < 256; ++i) colors[i] = context.rows.ColorOf(i);
    }
    return 0;
}

bool ShowProgress(const ExportRequest& request, int32_t row) {
    request.progress->UpdateProgress(row, request.image->height);
    return !(pollForCancel && request.progress->IsProgressCancelled());
}

int32_t ProvideImageRow(void* data, uint8_t* row, int32_t number, uint8_t* opacity) {
    LibraryWriteContext& context = *static_cast<LibraryWriteContext*>(data);
    if (number >= context.request.image->height) return 0;
    if (!ShowProgress(context.request, number)) return context.Fail(kUserCanceled);
    return context.Fail(context.rows.Read(number, row, opacity));
}

Status WriteRows(const ExportRequest& request, int32_t file, int32_t replaces, int32_t option) {
    LibraryWriteContext context{request, FileRows(request)};
    const int32_t formatWord = request.libraryFormat | option << 16;
    const Status status =
        ReadLibraryError(WriteImageWithCallbacks(file, replaces, context.rows.HasOpacity(), formatWord,
                                                 ProvideImageRow, ProvideImageHeader, &context));
    return context.failure ? context.failure : status;
}

// At the file's position when it is appended to.
Status WritePicture(const ExportRequest& request, HostFile* file, int32_t option) {
    if (KeepsInks(request)) return WriteCmykTiff(request, file);
    const int32_t handle = hostGlobals->hostServices->files->GetHostFileHandle(file);
    return WriteRows(request, handle, request.kind != ExportKind::Append, option);
}

Status AppendToFile(const ExportRequest& request, int32_t option) {
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    int32_t end;
    Status status = files.SeekHostFile(request.openFile, kFromEnd, 0, &end);
    if (status != kNoError) return status;
    status = WritePicture(request, request.openFile, option);
    if (status != kNoError) files.SetHostFileLength(request.openFile, end);
    files.SeekHostFile(request.openFile, kFromEnd, 0, nullptr);
    return status;
}

Status WriteNewFile(const ExportRequest& request, int32_t option) {
    FileDraft draft;
    Status status = draft.Open(request.fileSpec);
    if (status == kNoError) status = WritePicture(request, draft.File(), option);
    return status == kNoError ? draft.PutInPlace() : status;
}

bool AcceptsRgb(const ExportRequest& request) {
    const ImageMode mode = request.image->mode;
    if ((mode != kCmykMode && mode != kLabMode) || request.libraryFormat == kImagingTiff) return true;
    return host->ShowAlertWithHelp(LoadResString(231), LoadResString(5010), LoadResString(5011), "", 475) ==
           1;
}
} // namespace

Status ExportFormatEntry(ExportRequest& request) {
    if (!AcceptsRgb(request)) return kUserCanceled;
    int32_t option = 0;
    if (!ChooseExportOptions(request, option)) return kUserCanceled;
    return request.kind == ExportKind::Append ? AppendToFile(request, option) : WriteNewFile(request, option);
}
