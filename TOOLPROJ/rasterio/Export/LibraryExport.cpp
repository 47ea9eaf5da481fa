// The formats that the imaging library writes: it asks for the header and for each row.
#include "TOOLPROJ/rasterio/Export/Writers.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/CmykTiff.h"
#include "TOOLPROJ/rasterio/Export/Options.h"
#include "TOOLPROJ/rasterio/Export/OutputFile.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {
struct LibraryWriteContext {
    const ExportRequest& request;
    std::vector<uint8_t> inks = {}; // a row of CMYK or Lab pixels
    std::vector<uint8_t> opacity = {};
    Status failure = kNoError;

    int32_t Fail(Status status) {
        failure = status;
        return status;
    }
};

bool NeedsConversion(const ImageDoc& image) {
    return image.mode == kCmykMode || image.mode == kLabMode;
}

// A resolution that was read from a file isn't a whole number, and goes back as the number it was there.
LONG PixelsPerMeter(Fixed resolution) {
    if (resolution == 0) return 2834;
    const double inches = double(resolution) / kFixedOne / 72;
    return resolution % kFixedOne ? LONG(std::lround(inches * 2834)) : LONG(inches * 2834.64);
}

int32_t ProvideImageHeader(void* data, BITMAPINFOHEADER* header, uint8_t* colorTable) {
    const ImageDoc& image = *static_cast<LibraryWriteContext*>(data)->request.image;
    *header = {};
    header->biSize = sizeof *header;
    header->biWidth = image.width;
    header->biHeight = image.height;
    header->biPlanes = 1;
    header->biBitCount = image.mode == kBitmapMode                               ? 1
                         : image.mode == kGrayMode || image.mode == kIndexedMode ? 8
                                                                                 : 24;
    header->biXPelsPerMeter = PixelsPerMeter(image.hResolution);
    header->biYPelsPerMeter = PixelsPerMeter(image.vResolution);
    auto* colors = reinterpret_cast<RGBQUAD*>(colorTable);
    if (image.mode == kBitmapMode) {
        header->biClrUsed = 2;
        colors[0] = {255, 255, 255, 0};
        colors[1] = {0, 0, 0, 0};
    } else if (header->biBitCount == 8) {
        header->biClrUsed = 256;
        const uint8_t* palette =
            image.mode == kIndexedMode ? static_cast<const uint8_t*>(image.palette) : nullptr;
        for (int i = 0; i < 256; ++i) {
            const uint8_t grey = uint8_t(i);
            colors[i] = palette ? RGBQUAD{palette[512 + i], palette[256 + i], palette[i], 0}
                                : RGBQUAD{grey, grey, grey, 0};
        }
    }
    return 0;
}

bool ShowProgress(const ExportRequest& request, int32_t row) {
    request.progress->UpdateProgress(row, request.image->height);
    return !(pollForCancel && request.progress->IsProgressCancelled());
}

Status ReadColors(const ImageDoc& image, ImageRef reference, int32_t number, uint8_t* row) {
    const int32_t planes = image.mode == kRgbMode ? 3 : 1;
    for (int32_t plane = 0; plane < planes; ++plane) // blue comes first
        if (const Status status = ReadImageRow(reference, plane, number, row + (planes - 1 - plane), planes))
            return status;
    return kNoError;
}

Status ReadConvertedColors(LibraryWriteContext& context, int32_t number, uint8_t* row) {
    const ImageRef image = context.request.image;
    const int32_t planes = image->mode == kCmykMode ? 4 : 3, width = image->width;
    std::vector<uint8_t>& inks = context.inks;
    inks.resize(size_t(width) * size_t(planes));
    for (int32_t plane = 0; plane < planes; ++plane)
        if (const Status status = ReadImageRow(image, plane, number, inks.data() + plane, planes))
            return status;
    const ImageModeSuite& modes = *hostGlobals->hostServices->imageModes;
    if (image->mode == kCmykMode)
        modes.ConvertCmykToLabRows(1, width, inks.data(), width * 4, 4, 1, inks.data(), width * 4, 4, 1);
    modes.ConvertLabToRgbRows(1, width, inks.data(), width * planes, planes, 1, row + 2, width * 3, 3, -1);
    return kNoError;
}

// For formats without transparency. Palette entries have no mixtures and stay.
void LayOnWhite(const ImageDoc& image, const std::vector<uint8_t>& opacity, uint8_t* row) {
    if (image.mode == kIndexedMode) return;
    const size_t planes = image.mode == kGrayMode ? 1 : 3;
    for (size_t x = 0; x < opacity.size(); ++x) {
        if (image.mode == kBitmapMode) {
            if (opacity[x] < 128) row[x / 8] &= uint8_t(~(0x80 >> x % 8));
            continue;
        }
        for (uint8_t* sample = row + x * planes; sample < row + (x + 1) * planes; ++sample)
            *sample = uint8_t(255 - ((255 - *sample) * opacity[x] + 127) / 255);
    }
}

int32_t ProvideImageRow(void* data, uint8_t* row, int32_t number, uint8_t* opacity) {
    LibraryWriteContext& context = *static_cast<LibraryWriteContext*>(data);
    const ExportRequest& request = context.request;
    if (number >= request.image->height) return 0;
    if (!ShowProgress(request, number)) return context.Fail(kUserCanceled);
    Status status = NeedsConversion(*request.image) ? ReadConvertedColors(context, number, row)
                                                    : ReadColors(*request.image, request.image, number, row);
    if (status != kNoError || !request.mask) return context.Fail(status);
    if (opacity) return context.Fail(ReadImageRow(request.mask, 0, number, opacity, 1));
    context.opacity.resize(size_t(request.image->width));
    status = ReadImageRow(request.mask, 0, number, context.opacity.data(), 1);
    LayOnWhite(*request.image, context.opacity, row);
    return context.Fail(status);
}

Status WriteRows(const ExportRequest& request, int32_t file, int32_t replaces, int32_t option) {
    LibraryWriteContext context{request};
    const int32_t route = ExportRow(request.formatIndex)->libraryFormat;
    const int32_t format = route == kRouteJpeg ? int32_t(kImagingJpeg) : route;
    const Status status =
        ReadLibraryError(WriteImageWithCallbacks(file, replaces, bool(request.mask), format | option << 16,
                                                 ProvideImageRow, ProvideImageHeader, &context));
    return context.failure ? context.failure : status;
}

bool KeepsInks(const ExportRequest& request) {
    return request.image->mode == kCmykMode && ExportRow(request.formatIndex)->libraryFormat == kImagingTiff;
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
    OutputFile file(request.fileSpec);
    Status status = file.Open();
    if (status == kNoError) status = WritePicture(request, file.Get(), option);
    return status == kNoError ? file.Finish() : status;
}

bool AcceptsRgb(const ExportRequest& request) {
    if (!NeedsConversion(*request.image) || KeepsInks(request)) return true;
    return host->ShowAlertWithHelp(LoadResString(231), LoadResString(5010), LoadResString(5011), "", 475) ==
           1;
}
} // namespace

Status WriteWithLibrary(ExportRequest& request) {
    if (request.image->mode > kCmykMode && request.image->mode != kLabMode) return kErrUnsupportedBitDepth;
    if (!AcceptsRgb(request)) return kUserCanceled;
    int32_t option = 0;
    if (!KeepsInks(request) && !ChooseExportOption(request, option)) return kUserCanceled;
    return request.kind == ExportKind::Append ? AppendToFile(request, option) : WriteNewFile(request, option);
}
