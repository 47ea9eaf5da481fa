// "KTR ZV Image IO Suite", version 1, which the raster module publishes: images as JPEG and GIF files.
//
//     ImageExportRequest request = JpegRequest({.qualityPercent = 60});
//     int32_t handled = 0;
//     uint32_t size;
//     AnyBlock bytes; // the caller's afterwards
//     suite->ExportImage(&image, &request, nullptr, &bytes, kImageToBlock, &handled, &size);
#pragma once

#include "Core/API/Types.h"

struct FileSpec;
class CTypedValue;
class CPaletteColorList;
class ColorHistogram;
class EncodedImage;

constexpr char kImageIOSuite[] = "KTR ZV Image IO Suite";

constexpr int32_t kJpegImage = 1;
constexpr int32_t kGifImage = 2;

constexpr uint32_t kImageFormatSignature = 0x3091999;
constexpr uint32_t kImageRequestSignature = 0x5191999;

// How a GIF's colours are chosen.
constexpr int32_t kPaletteAdaptive = 1;
constexpr int32_t kPaletteWeb216 = 2;
constexpr int32_t kPaletteUniform = 3;
constexpr int32_t kPaletteExact = 4; // adaptive where there are more than 256

// Both are stored as they are. A name has 63 characters at most.
struct JpegExportSettings {
    int32_t kind = kJpegImage;
    uint32_t signature = kImageFormatSignature;
    int32_t qualityPercent = 80;
    int32_t smoothing = 0; // 0 to 6
    int32_t progressive = 0, downsampling = 1, optimized = 0;
    char name[64]{};
    int32_t reserved[5]{};
};
struct GifExportSettings {
    int32_t kind = kGifImage;
    uint32_t signature = kImageFormatSignature;
    int32_t optimized = 0, maxColors = 256, palette = kPaletteAdaptive;
    int32_t dither = 0, ditherPercent = 100, interlaced = 1;
    char name[64]{};
    int32_t transparencyMode = 0; // the id of the image's channel that marks what is transparent, or 0
    int32_t reserved[4]{};
};
static_assert(sizeof(JpegExportSettings) == 112 && sizeof(GifExportSettings) == 116);

// The settings that were used come back in it: the preview may change them, and their kind too.
struct ImageExportRequest {
    int32_t kind;
    uint32_t signature;
    union {
        JpegExportSettings jpeg;
        GifExportSettings gif;
    };
};
inline ImageExportRequest JpegRequest(const JpegExportSettings& settings = {}) {
    return {.kind = kJpegImage, .signature = kImageRequestSignature, .jpeg = settings};
}
inline ImageExportRequest GifRequest(const GifExportSettings& settings = {}) {
    return {.kind = kGifImage, .signature = kImageRequestSignature, .gif = settings};
}

// Flags of ExportImage.
constexpr int32_t kImageToFile = 0x01; // its name gets the format's extension
constexpr int32_t kImageToBlock = 0x02;
constexpr int32_t kImageWithPreview = 0x04; // the user chooses the settings, and a file when none is given
constexpr int32_t kImageFromPixelMap = 0x08;
constexpr int32_t kImageMapIsAbsolute = 0x10; // its data begins at (0, 0), not at the corner of its bounds
constexpr int32_t kImageWithProgress = 0x20;

struct AnimatedGifOptions {
    int32_t transparentBackground; // of pages that are drawn
    int32_t autoCrop;              // of the same; a frame always lies at its image's `area`
    int32_t interlaced;
    int32_t antialias;        // of pages that are drawn
    int32_t paletteEachFrame; // 0: one for all
    int32_t loopCount;        // 0: for ever
};

struct ImageIOSuite {
    // The source points to an ImageRef, which stays the caller's, or with kImageFromPixelMap to a PSPixelMap.
    // JPEG takes grey, indexed, RGB and CMYK images, GIF the first three. The samples of a CMYK JPEG are
    // those of the image, 255 for no ink, and an APP14 segment says so.
    // `handled` becomes 1, or 0 for an unknown kind; a request of another signature is ignored. `size` is
    // that of the file or block.
    Status (*ExportImage)(const void* source, ImageExportRequest* request, FileSpec* file, AnyBlock* block,
                          int32_t flags, int32_t* handled, uint32_t* size);

    // The encoder itself, for the raster module's preview, which alone knows these classes.
    Status (*RenderObjectsToImage)(ImageRef image, ImageRef* preview, CPaletteColorList* colors,
                                   uint32_t* size, CTypedValue* settings, EncodedImage** encoded,
                                   const ColorHistogram* histogram, int32_t flags);

    // A frame for each image, with its delay in hundredths of a second. Nothing is written unless both
    // blocks have the same number of entries. The images and the open stream stay the caller's.
    Status (*WriteAnimatedGif)(Block<ImageRef> frames, Block<int32_t> delays,
                               const AnimatedGifOptions* options, StreamRef stream);
};
