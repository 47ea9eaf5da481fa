// Raster images: a mode, a size, a resolution and channels.
#pragma once

#include "Core/API/Channels.h"
#include "Core/API/Colors.h"

constexpr int16_t kMostImageChannels = 32;

struct ImageChannel {
    ChannelRef channel; // belongs to the image
    int32_t flags;      // 1
    char name[64];
    // How the channel is shown over the image.
    uint8_t red, green, blue, opacity;
    int32_t id; // never changes and isn't used again
};
static_assert(sizeof(ImageChannel) == 80); // saved whole to undo the removal of a channel

// How a grey image is shown in colours: what each level stands for.
struct ImageColorTable {
    uint8_t colors[768];      // 256 reds, 256 greens, 256 blues
    int16_t transparentEntry; // a level that isn't shown, -1 for none
    uint8_t opacity;
};

// ImageDoc.flags: the channel after the colours is the transparency, 255 opaque. The colours lie over white
// by it, except those of bitmap and indexed images.
constexpr uint32_t kImageHasMask = 1;

// Modules read and write the fields. The colour channels come first, then the transparency, then extra
// channels.
struct ImageDoc {
    ImageMode mode;
    int16_t depth; // 1 or 8 bits a sample
    int32_t height, width;
    int16_t channelCount;
    PixelRect area; // what is drawn of the image; all 0 for the whole
    ImageChannel channels[kMostImageChannels];
    Fixed hResolution, vResolution; // pixels an inch, 0 when unknown
    Fixed displayResolution;        // at which a pixel is a point: 72
    Block<uint8_t> palette;         // 256 reds, 256 greens, 256 blues; belongs to the image
    uint32_t flags;
    int16_t hasColorTable; // colorTable hasn't been turned into pixels yet
    Block<ImageColorTable> colorTable;
    int32_t nextChannelId;
    Block<char> name; // null when it has none
};

// Colour space, four components, and the opacity in percent, as image files keep them.
struct ChannelDisplay {
    int16_t space;
    int16_t components[4];
    int16_t opacity;
};

// "ImageDoc Suite", version 1.
struct ImageDocSuite {
    // An image of the mode's channels, all 0, and with a transparency channel after them when asked.
    Status (*NewImageDoc)(ImageMode mode, int32_t height, int32_t width, bool withMask, ImageRef* image);
    // Frees it with its channels and palette. Not for an image that was given to an object.
    void (*DisposeImageDoc)(ImageRef image);
    Status (*DuplicateImageDoc)(ImageRef image, ImageRef* copy);

    ImageMode (*GetImageDocMode)(ImageRef image);
    int32_t (*GetImageDocHeight)(ImageRef image);
    int32_t (*GetImageDocWidth)(ImageRef image);
    Fixed (*GetImageDocHResolution)(ImageRef image);
    Fixed (*GetImageDocVResolution)(ImageRef image);
    void (*SetImageDocHResolution)(ImageRef image, Fixed resolution);
    void (*SetImageDocVResolution)(ImageRef image, Fixed resolution);
    void (*SetImageDocDisplayResolution)(ImageRef image, Fixed resolution);

    // The image's own 768 bytes, to read or write; an image without a palette is given a grey one.
    uint8_t* (*GetImageDocPalette)(ImageRef image);
    // False when the image has no name. The buffer has 256 bytes, here and for channels.
    bool (*GetImageDocName)(ImageRef image, char* name);
    void (*SetImageDocName)(ImageRef image, const char* name);

    // Channels count from 0, extra ones included. The channel stays the image's; 0 when there is none.
    int32_t (*GetImageDocChannelCount)(ImageRef image);
    ChannelRef (*GetImageDocChannel)(ImageRef image, int32_t index);
    void (*GetImageDocChannelName)(ImageRef image, int32_t index, char* name);
    void (*GetImageDocChannelDisplay)(ImageRef image, int32_t index, ChannelDisplay* display);

    ColorSpec (*GetImageDocPixelColor)(ImageRef image, int32_t column, int32_t row);
};

// "Image Mode Suite", version 2: rows of pixels between colour modes. Each side is its first sample, the
// bytes from row to row, from pixel to pixel and from plane to plane. The destination may be the source.
using ConvertRowsProc = void(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                             int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes,
                             int32_t dstStep, int32_t dstPlaneStep);
// Marks the pixels that no ink can print with 255, the others with 0, a byte a pixel.
using MarkOutOfGamutProc = void(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                                int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes);
struct ImageModeSuite {
    ConvertRowsProc* ConvertRgbToLabRows;
    ConvertRowsProc* ConvertLabToRgbRows;
    ConvertRowsProc* ConvertCmykToLabRows;
    MarkOutOfGamutProc* MarkOutOfGamutRgbRows;
    MarkOutOfGamutProc* MarkOutOfGamutLabRows;
};

// "KTR ZV Color Calibration Suite", version 1.
struct ColorCalibrationSuite {
    ConvertRowsProc* ConvertCmykRowsToRgb;
};
