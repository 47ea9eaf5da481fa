// Turns what a format's procedure acquires into an image.
#include "TOOLPROJ/rasterio/Import/Import.h"

#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/rasterio/AllCores.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <algorithm>
#include <cstring>

namespace {
const ImageDocSuite& Images() {
    return *hostGlobals->hostServices->imageDocs;
}
const ChannelSuite& Channels() {
    return *hostGlobals->hostServices->channels;
}

bool IsKnownKind(const AcquireRecord& record) {
    switch (record.imageMode) {
    case kBitmapMode:
        return record.depth == 1;
    case kGrayMode:
    case kIndexedMode:
    case kRgbMode:
    case kCmykMode:
    case kMultichannelMode:
    case kLabMode:
        return record.depth == 8;
    default:
        return false;
    }
}

bool IsUsable(const AcquireRecord& record) {
    const auto isSide = [](int32_t side) { return side >= 1 && side <= kMostImageSide; };
    const auto isResolution = [](Fixed dots) { return dots >= kFixedOne && dots <= 2400 * kFixedOne; };
    return IsKnownKind(record) && isSide(record.width) && isSide(record.height) &&
           isResolution(record.imageHRes) && isResolution(record.imageVRes);
}

Status AddExtraChannels(ImageDoc& image, const AcquireRecord& record) {
    while (image.channelCount < std::min(record.planes, kMostImageChannels)) {
        ImageChannel& added = image.channels[image.channelCount];
        added = {};
        if (const Status status =
                Channels().NewChannel(record.height, record.width, record.depth, &added.channel))
            return status;
        added.flags = 1;
        added.id = ++image.nextChannelId;
        ++image.channelCount;
    }
    return kNoError;
}

void DisposeImage(ImportRequest& request) {
    if (request.imageDoc) Images().DisposeImageDoc(request.imageDoc);
    request.imageDoc = nullptr;
}

Status CreateImageFromAcquire(const AcquireRecord& record, ImportRequest& request) {
    AcquireRecord described = record;
    if (described.imageMode == kDuotoneMode) described.imageMode = kGrayMode;
    if (!IsUsable(described)) return kUnsupportedImage;
    Status status =
        Images().NewImageDoc(described.imageMode, record.height, record.width, false, &request.imageDoc);
    if (status == kNoError) status = AddExtraChannels(*request.imageDoc, described);
    if (status != kNoError) DisposeImage(request);
    return status;
}

Status StorePalette(const AcquireRecord& record, ImageRef image) {
    uint8_t* palette = Images().GetImageDocPalette(image);
    if (!palette) return kOutOfMemory;
    for (const uint8_t* plane : {record.redLUT, record.greenLUT, record.blueLUT})
        palette = std::copy_n(plane, 256, palette);
    return kNoError;
}

Status DescribeImage(const AcquireRecord& record, ImportRequest& request) {
    const ImageRef image = request.imageDoc;
    if (!image) return kUnsupportedImage;
    Images().SetImageDocHResolution(image, record.imageHRes);
    Images().SetImageDocVResolution(image, record.imageVRes);
    Images().SetImageDocDisplayResolution(image, record.imageHRes);
    return record.imageMode == kIndexedMode ? StorePalette(record, image) : Status(kNoError);
}

Status Acquire(ImportRequest& request) {
    AcquireRecord record{};
    record.imageHRes = record.imageVRes = 72 * kFixedOne;
    for (int16_t i = 0; i < 4; ++i) record.planeMap[i] = i;
    const Status status = ImportRow(request.formatIndex)->read(record, request);
    return status == kNoError ? DescribeImage(record, request) : status;
}

Status StorePart(const AcquireRecord& record, const PixelRect& part, const ImportRequest& request) {
    const int32_t skipped = part.left - record.theRect.left;
    for (int32_t plane = record.loPlane; plane <= record.hiPlane; ++plane) {
        const ChannelRef channel = Images().GetImageDocChannel(request.imageDoc, record.planeMap[plane]);
        const uint8_t* data = record.data + ptrdiff_t(part.top - record.theRect.top) * record.rowBytes;
        Status status;
        if (record.imageMode == kBitmapMode) {
            status =
                Channels().WriteChannelBits(channel, &part, data + skipped / 8, record.rowBytes, skipped % 8);
        } else {
            data +=
                ptrdiff_t(skipped) * record.colBytes + ptrdiff_t(plane - record.loPlane) * record.planeBytes;
            status = Channels().WriteChannelRect(channel, &part, data, record.rowBytes, record.colBytes);
        }
        if (status != kNoError) return status;
    }
    return kNoError;
}

// Calls store(part) for parts that have no tile in common. Those of several rows are stored on all cores,
// since the system takes its time to give the memory.
template <class Store> Status ForTilesOf(const PixelRect& rect, const Store& store) {
    constexpr int32_t kColumnsAtOnce = 8 * kTileSide;
    if (rect.bottom - rect.top == 1) return store(rect);
    const int32_t first = rect.left / kColumnsAtOnce,
                  end = (rect.right + kColumnsAtOnce - 1) / kColumnsAtOnce;
    return DoOnAllCores(end - first, [&](int32_t i) {
        const int32_t left = (first + i) * kColumnsAtOnce;
        const PixelRect part{rect.top, std::max(rect.left, left), rect.bottom,
                             std::min(rect.right, left + kColumnsAtOnce)};
        return store(part);
    });
}
} // namespace

Status RunImportHandler(ImportRequest& request) {
    const AcquiredSuite<ProgressSuite> progress("KT Progress Suite");
    if (!progress) return progress.status;
    request.progress = &*progress;
    request.imageDoc = nullptr;
    request.maskChannel = {};

    const ImportFormatRow& row = *ImportRow(request.formatIndex);
    const std::string title =
        request.fileSpec ? MakeReadingTitle(request.fileSpec, request.currentImage, request.imageCount)
                         : LoadResString(MenuTextOf(row.commandId)).GetResString();
    if (request.currentImage == request.firstImage)
        progress->OpenProgressWindow(title.c_str());
    else
        progress->SetProgressTitle(title.c_str());

    const Status status = Acquire(request);
    if (status != kNoError) {
        DisposeImage(request);
        DisposeMask(request);
    }
    if (status != kNoError || request.currentImage == request.lastImage) progress->HideProgress();
    request.progress = nullptr;
    return status;
}

Status StoreAcquiredRect(const AcquireRecord& record, ImportRequest& request) {
    if (!request.imageDoc)
        if (const Status status = CreateImageFromAcquire(record, request)) return status;
    const PixelRect& rect = record.theRect;
    const PixelRect inside{std::max(rect.top, 0), std::max(rect.left, 0),
                           std::min(rect.bottom, record.height), std::min(rect.right, record.width)};
    if (!record.data || inside.top >= inside.bottom || inside.left >= inside.right) return kNoError;
    return ForTilesOf(inside, [&](const PixelRect& part) { return StorePart(record, part, request); });
}

Status StoreOpacityRows(ImportRequest& request, const uint8_t* opacity, int32_t firstRow, int32_t count) {
    const ImageDoc& image = *request.imageDoc;
    if (!request.maskChannel) {
        if (std::all_of(opacity, opacity + ptrdiff_t(image.width) * count,
                        [](uint8_t value) { return value == 255; }))
            return kNoError;
        Status status = Channels().NewChannel(image.height, image.width, 8, &request.maskChannel);
        if (status == kNoError) status = Channels().FillChannel(request.maskChannel, 255);
        if (status != kNoError) return status;
    }
    return ForTilesOf({firstRow, 0, firstRow + count, image.width}, [&](const PixelRect& part) {
        return Channels().WriteChannelRect(request.maskChannel, &part, opacity + part.left, image.width, 1);
    });
}

void DisposeMask(ImportRequest& request) {
    if (request.maskChannel) Channels().DisposeChannel(request.maskChannel);
    request.maskChannel = {};
}
