// "KTR GifImage Suite", version 1, which the raster module publishes: the frames of a GIF file.
//
// ReadGifImage gives a GifImage; GetGifFrame copies its frames out; DetachGifFrame takes over a frame's
// image; DisposeGifImage frees the rest. Frames count from 1.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/ObjectDrawing.h"

struct FileSpec;

constexpr char kGifImageSuite[] = "KTR GifImage Suite";

constexpr Status kErrBadFileData = -32268;

// What a frame's pixels are.
enum GifFrameKind : int32_t { kGifFrameNone, kGifFrameImage, kGifFrameRecording, kGifFrameObject };

// GifFrame.imageFlags
constexpr uint8_t kFrameHasOwnTable = 0x01, kFrameInterlaced = 0x02, kFrameSortedTable = 0x04;
// GifFrame.controlFlags; the first three say what becomes of the frame after its delay.
constexpr uint8_t kFrameStays = 0x01, kFrameRestoresBackground = 0x02, kFrameRestoresPrevious = 0x04;
constexpr uint8_t kFrameWaitsForUser = 0x08, kFrameHasTransparency = 0x10;

struct GifFrame {
    int16_t top, left, width, height;
    uint16_t delay; // hundredths of a second
    uint8_t imageFlags, controlFlags;
    uint8_t reserved12[2];
    RGBColor background;
    uint8_t transparentIndex, reserved21;
    RGBColor transparentColor;
    GifFrameKind kind;
    union {
        ImageRef image = {};
        RecordingRef recording;
        ObjectRef object;
    };
};
static_assert(sizeof(GifFrame) == 36 && offsetof(GifFrame, kind) == 28);

struct GifImage {
    int16_t screenWidth, screenHeight;
    GifFrameKind frameKind;
    int32_t frameCount;
    Block<GifFrame> frames;
};

// GifReadRequest.options
constexpr int32_t kGifWhitenTransparent = 2; // in the image's palette
constexpr int32_t kGifMakeMask = 4;          // for paint objects

struct GifReadRequest {
    GifFrameKind frameKind;
    int32_t firstImage, lastImage; // a first one of 0: all
    int32_t options;
};

struct GifImageSuite {
    // By its first three bytes.
    int32_t (*IsGifFile)(const FileSpec* file);
    // The count stays as it is on failure.
    Status (*ReadGifFileHeader)(const FileSpec* file, int32_t* imageCount);
    // Null comes back on failure. Paint objects lie on the current layer.
    Status (*ReadGifImage)(FileSpec* file, const GifReadRequest* request, Block<GifImage>* image);
    int32_t (*GifSuiteUnused)(); // -1

    // Without frames.
    Status (*NewGifImage)(Block<GifImage>* image, int16_t screenWidth, int16_t screenHeight,
                          GifFrameKind kind);
    // Position 0, or one beyond the end, appends. -1 for a frame of another kind than the image's.
    Status (*InsertGifFrame)(Block<GifImage> image, uint32_t position, const GifFrame* frame);
    int32_t (*CountGifFrames)(Block<GifImage> image);
    // -1 when there is no such frame.
    Status (*GetGifFrame)(Block<GifImage> image, int32_t index, GifFrame* frame);
    // The frame's pixels are the caller's from now on.
    void (*DetachGifFrame)(Block<GifImage> image, int32_t index);
    // Paint objects stay unless disposeObjects is set.
    Status (*DisposeGifImage)(Block<GifImage> image, int32_t disposeObjects);

    // 0 for a null image.
    int16_t (*GetGifScreenWidth)(Block<GifImage> image);
    int16_t (*GetGifScreenHeight)(Block<GifImage> image);
    GifFrameKind (*GetGifFrameKind)(Block<GifImage> image);
};
