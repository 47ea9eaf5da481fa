// Pixels in planes, as previews are drawn into them, and their way to and from images.
#pragma once

#include "Core/API/ImageDocs.h"
#include "Core/API/Offscreens.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// The bytes of plane k follow those of plane k - 1. It owns its pixels until DisposePixelMap.
struct PreviewPixelMap : PSPixelMap {
    Block<uint8_t> block;
};
// With the colour planes of the mode, all of the bounds' size. Nothing changes when there is no memory.
Status AllocatePixelMap(PreviewPixelMap* map, const PixelRect& bounds, ImageMode mode);
void DisposePixelMap(PreviewPixelMap* map);
// A part of it at a place of the current view's context.
Status DisplayPixelMap(const PreviewPixelMap& map, const PixelRect& source, int32_t row, int32_t column);

// While it lives, the current view draws into a map's pixels, with smooth edges. The map has them afterwards.
class PixelMapDrawing {
public:
    explicit PixelMapDrawing(const PreviewPixelMap& map);
    ~PixelMapDrawing();
    PixelMapDrawing(const PixelMapDrawing&) = delete;
    PixelMapDrawing& operator=(const PixelMapDrawing&) = delete;

    Status status; // not 0: nothing can be drawn

private:
    OffscreenRef offscreen;
};

// Squares of 8 x 8 behind transparent places; the one at (0, 0) is dark. Only for RGB.
void FillCheckerboard(PreviewPixelMap* map, PixelRect rect, uint8_t light, uint8_t dark);

enum ChannelCopy : int32_t { kFromChannel = 1, kToChannel = 2 };
// The buffer has a row of bytes for each of the rectangle's rows.
Status CopyChannelRect(ChannelRef channel, const PixelRect& rect, uint8_t* buffer, ChannelCopy direction);

// A new image of 72 dpi with the map's pixels, and those of the first plane of `mask` as transparency when it
// is given. With `relative` the map's data begins at its bounds' top left corner, else at (0, 0); the mask's
// always at (0, 0). The image is the caller's, also when it couldn't be filled.
Status ImageDocFromPixelMap(const PSPixelMap& map, const PSPixelMap* mask, bool relative, ImageRef* image);

// Draws it into a rectangle of a device context, or of the current view's with 0.
void DrawImageInRect(ImageRef image, HDC context, const FixedRect& rect);

// kResolutionUnknown when a resolution is 0.
constexpr Status kResolutionUnknown = -1;
Status CheckImageResolution(ImageRef image);
