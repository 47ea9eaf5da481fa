// The host's raster images, for its own code.
#pragma once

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

// Draws a part of a pixel map with its top left corner at a place of the context.
Status DisplayPixels(const PSPixelMap* source, const PixelRect* part, int32_t row, int32_t column,
                     HDC context);

// The parts that BuildImages puts together.
void BuildChannelSuite();
void BuildImageDocSuite();
void BuildImageModeSuites();
void BuildPolygonSuite();
void BuildPixelMaps(ImageProcs& procs);
void BuildColorTables(ImageProcs& procs);
