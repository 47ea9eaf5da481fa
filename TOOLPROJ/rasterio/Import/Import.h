// Reading an image: a request names a file and one of its images, ReadImage makes an ImageDoc of it.
//
//     ImportRequest request{.kind = ImportKind::ForModule, .formatIndex = row, .fileSpec = file};
//     if (const Status status = ReadImage(request)) return status;
//     image = request.imageDoc; // the caller's from here on
//
// The format's procedure describes the image in the acquire record and hands over its pixels, one rectangle
// after the other, with StoreAcquiredRect.
#pragma once

#include "Core/API/Alerts.h"
#include "Core/API/Files.h"
#include "Core/API/GifImageSuite.h"
#include "Core/API/ImageDocs.h"
#include "TOOLPROJ/rasterio/Formats.h"

#include <vector>

constexpr int32_t kMostImageSide = 30000; // pixels

struct AcquireRecord {
    ImageMode imageMode;
    int32_t height, width;
    int16_t depth, planes;
    Fixed imageHRes, imageVRes; // pixels an inch
    uint8_t redLUT[256], greenLUT[256], blueLUT[256];

    // A rectangle of pixels. The steps are in bytes and may be negative.
    const uint8_t* data;
    PixelRect theRect;
    int16_t loPlane, hiPlane;
    int32_t colBytes, rowBytes, planeBytes;
    int16_t planeMap[4]; // the image's channel of each plane
};

enum class ImportKind { Open, Place, Acquire, ForModule };

struct ImportRequest {
    ImportKind kind;
    int32_t formatIndex;
    FileSpec* fileSpec = nullptr; // none for scanners
    int32_t imageCount = 1, firstImage = 1, lastImage = 1, currentImage = 1;

    HostFile* file = nullptr; // open while it is read
    const ProgressSuite* progress = nullptr;

    ImageRef imageDoc = {};
    ChannelRef maskChannel = {}; // 255 is opaque; 0 when the image has no transparency
    Fixed left = 0, top = 0;     // of a frame in its GIF picture
    // Of a GIF file, once its first frame was read: its size, and how the frames follow each other.
    int32_t screenWidth = 0, screenHeight = 0;
    std::vector<GifFrame> frames = {};
};

// Runs the format's procedure for the current image.
Status RunImportHandler(ImportRequest& request);

// The same with the file opened and its format checked: kErrBadImageFormat when it is another one.
Status ReadImage(ImportRequest& request);

Status StoreAcquiredRect(const AcquireRecord& record, ImportRequest& request);

// Adds rows of opacity to the image's mask, which is made at the first pixel that isn't opaque.
Status StoreOpacityRows(ImportRequest& request, const uint8_t* opacity, int32_t firstRow, int32_t count);
void DisposeMask(ImportRequest& request);
