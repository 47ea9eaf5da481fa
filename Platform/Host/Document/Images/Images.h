// The host's raster images, for its own code.
#pragma once

#include "Core/API/Channels.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/Images.h"
#include "Platform/Host/Document/Images/Channel.h"

// Larger images are damaged files.
constexpr bool IsImageSize(int32_t height, int32_t width) {
    constexpr int32_t kMostSide = 1 << 20;
    return height >= 0 && height <= kMostSide && width >= 0 && width <= kMostSide;
}

// An image that goes with the last who holds it: an object, or a change that can bring it back.
class HeldImage {
public:
    HeldImage() = default;
    explicit HeldImage(ImageRef image); // belongs to it from here on
    operator ImageRef() const { return AnyBlock::At(held.get()); }
    explicit operator bool() const { return held != nullptr; }
    ImageDoc* operator->() const { return held.get(); }
    ImageDoc& operator*() const { return *held; }

private:
    std::shared_ptr<ImageDoc> held;
};

// Memory for the pixels of an image that nothing else has; 0 for none.
size_t OwnBytesOf(ImageRef image);

// Null for 0 and for a channel that is gone.
Channel* FindChannel(ChannelRef channel);
ChannelRef AddChannel(std::unique_ptr<Channel> channel);

// The transparency channel of an image, null when it has none.
Channel* MaskChannelOf(ImageRef image);

// Gives an image in which nothing is transparent the transparency of a grey one of its size. False when it
// has no room for that. Layers of Photoshop files that have a mask have an opaque channel beside it.
bool TakeTransparency(ImageRef image, ImageRef mask);

// Whether the colours of transparent images of a mode lie over white. Those that can't be mixed don't.
bool HasMatte(ImageMode mode);

// Lays them there. Rounded up, since UnmatteRows rounds down: a picture that is saved and opened again and
// again keeps the colours of its soft edges.
void LayOverWhite(uint8_t* pixels, const uint8_t* opacity, size_t count);

// Draws a part of a pixel map with its top left corner at a place of the context.
Status DisplayPixels(const PSPixelMap* source, const PixelRect* part, int32_t row, int32_t column,
                     HDC context);

// Operations that modules get too: Core/API/Channels.h tells what they do.
void DisposeChannel(ChannelRef channel);
Status ExchangeChannelContents(ChannelRef channel, ChannelRef other);
Status WriteChannelRect(ChannelRef channel, const PixelRect* rect, const void* buffer, int32_t rowBytes,
                        int32_t pixelStep);
Status ReadChannelRectScaled(ChannelRef channel, const PixelRect* rect, void* buffer, int32_t rowBytes,
                             int32_t pixelStep, Fixed factor);

// Operations that modules get too: Core/API/ImageDocs.h tells what they do.
void DisposeImageDoc(ImageRef image);
Status NewImageDoc(ImageMode mode, int32_t height, int32_t width, bool withMask, ImageRef* image);
Status DuplicateImageDoc(ImageRef image, ImageRef* copy);
void SetImageDocHResolution(ImageRef image, Fixed resolution);
void SetImageDocVResolution(ImageRef image, Fixed resolution);
uint8_t* GetImageDocPalette(ImageRef image);
bool GetImageDocName(ImageRef image, char* name);
void SetImageDocName(ImageRef image, const char* name);

// Operations that modules get too: Core/API/Images.h tells what they do.
int32_t GetModeChannelCount(ImageMode mode);
Status ConvertPixelMap(const PSPixelMap* source, const PSPixelMap* destination, const uint8_t* palette);

// The parts that BuildImages puts together.
void BuildChannelSuite();
void BuildImageDocSuite();
void BuildImageModeSuites();
void BuildPolygonSuite();
void BuildPixelMaps(ImageProcs& procs);
void BuildColorTables(ImageProcs& procs);
