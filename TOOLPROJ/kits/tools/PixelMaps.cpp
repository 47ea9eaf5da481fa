#include "TOOLPROJ/kits/tools/PixelMaps.h"

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/kits/tools/Blocks.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"

#include <algorithm>

Status AllocatePixelMap(PreviewPixelMap* map, const PixelRect& bounds, ImageMode mode) {
    const int32_t height = RectHeight(bounds), width = RectWidth(bounds);
    Block<uint8_t> block;
    const int64_t planeBytes = int64_t(height) * width;
    if (const Status status = host->NewBlock(&block, planeBytes * host->GetModeChannelCount(mode)))
        return status;
    *map = {{1, bounds, mode, width, 1, int32_t(planeBytes), block}, block};
    return kNoError;
}

void DisposePixelMap(PreviewPixelMap* map) {
    DisposeAndClearHandle(map->block);
    map->baseAddr = nullptr;
}

Status DisplayPixelMap(const PreviewPixelMap& map, const PixelRect& source, int32_t row, int32_t column) {
    return hostGlobals->currentView->drawProcs->DisplayPixels(&map, &source, row, column, nullptr);
}

PixelMapDrawing::PixelMapDrawing(const PreviewPixelMap& map) {
    constexpr int32_t kSmoothest = 4;
    status = host->NewOffscreenForPixels(&map, &offscreen);
    if (status != kNoError) return;
    host->SetOffscreenAntialiasing(offscreen, kSmoothest);
    if (!host->LockOffscreen(offscreen)) status = kOutOfMemory;
}

PixelMapDrawing::~PixelMapDrawing() {
    if (status == kNoError) host->UnlockOffscreen(offscreen);
    if (offscreen) host->DisposeOffscreen(offscreen);
}

void FillCheckerboard(PreviewPixelMap* map, PixelRect rect, uint8_t light, uint8_t dark) {
    if (map->imageMode != kRgbMode) return;
    const PixelRect& bounds = map->bounds;
    const int32_t top = std::max(rect.top, bounds.top), bottom = std::min(rect.bottom, bounds.bottom);
    const int32_t left = std::max(rect.left, bounds.left), right = std::min(rect.right, bounds.right);
    for (int32_t plane = 0; plane < 3; ++plane)
        for (int32_t row = top; row < bottom; ++row) {
            uint8_t* pixels =
                map->baseAddr + ptrdiff_t(plane) * map->planeBytes + ptrdiff_t(row) * map->rowBytes;
            for (int32_t column = left; column < right; ++column)
                pixels[column] = (row / 8 + column / 8) % 2 ? light : dark;
        }
}

Status CopyChannelRect(ChannelRef channel, const PixelRect& rect, uint8_t* buffer, ChannelCopy direction) {
    const AcquiredSuite<ChannelSuite> channels("KTR Channel Suite");
    if (!channels) return channels.status;
    const int32_t rowBytes = RectWidth(rect);
    return direction == kFromChannel ? channels->ReadChannelRect(channel, &rect, buffer, rowBytes, 1)
                                     : channels->WriteChannelRect(channel, &rect, buffer, rowBytes, 1);
}

static int32_t CountPlanes(ImageMode mode) {
    switch (mode) {
    case kBitmapMode:
    case kGrayMode:
        return 1;
    case kRgbMode:
    case kLabMode:
        return 3;
    case kCmykMode:
        return 4;
    default:
        return 0;
    }
}

Status ImageDocFromPixelMap(const PSPixelMap& map, const PSPixelMap* mask, bool relative, ImageRef* image) {
    constexpr Status kUnknownMode = 1;
    constexpr Fixed kResolution = 72 * kFixedOne;
    const AcquiredSuite<ChannelSuite> channels("KTR Channel Suite");
    const AcquiredSuite<ImageDocSuite> images("ImageDoc Suite");
    if (!channels) return channels.status;
    if (!images) return images.status;

    const PixelRect all{0, 0, RectHeight(map.bounds), RectWidth(map.bounds)};
    const auto mode = ImageMode(map.imageMode);
    if (const Status status = images->NewImageDoc(mode, all.bottom, all.right, mask, image)) return status;
    images->SetImageDocHResolution(*image, kResolution);
    images->SetImageDocVResolution(*image, kResolution);

    const int32_t planes = CountPlanes(mode);
    if (planes == 0) return kUnknownMode;
    const int32_t top = relative ? 0 : map.bounds.top, left = relative ? 0 : map.bounds.left;
    const uint8_t* firstRow = map.baseAddr + ptrdiff_t(top) * map.rowBytes;
    Status status = kNoError;
    if (mode == kBitmapMode)
        status = channels->WriteChannelBits(images->GetImageDocChannel(*image, 0), &all, firstRow + left / 8,
                                            map.rowBytes, left);
    else
        for (int32_t plane = 0; plane < planes && !status; ++plane)
            status = channels->WriteChannelRect(images->GetImageDocChannel(*image, plane), &all,
                                                firstRow + ptrdiff_t(plane) * map.planeBytes +
                                                    ptrdiff_t(left) * map.colBytes,
                                                map.rowBytes, map.colBytes);
    if (status || !mask) return status;

    const uint8_t* maskPixels = mask->baseAddr + ptrdiff_t(map.bounds.top) * mask->rowBytes +
                                ptrdiff_t(map.bounds.left) * mask->colBytes;
    return channels->WriteChannelRect(images->GetImageDocChannel(*image, planes), &all, maskPixels,
                                      mask->rowBytes, mask->colBytes);
}

void DrawImageInRect(ImageRef image, HDC context, const FixedRect& rect) {
    if (!image) return;
    if (context) host->PushDrawingPort(context, 1, 1);
    host->DrawImageInRect(image, &rect);
    if (context) host->PopDrawingPort(0);
}

Status CheckImageResolution(ImageRef image) {
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    return images.GetImageDocHResolution(image) && images.GetImageDocVResolution(image) ? kNoError
                                                                                        : kResolutionUnknown;
}
