#pragma once

#include "TOOLPROJ/rasterio/Import/Import.h"
#include "TOOLPROJ/rasterio/Web/OwnedImage.h"

// The frames of an animation often hold only what changed. This puts them together, as a viewer does.
class GifMoments {
public:
    // Puts the whole picture that is seen then in the place of the frame that was read. It needs each frame
    // from the first one on.
    Status Complete(ImportRequest& request);

private:
    Status Begin(const ImportRequest& request);
    Status RemoveFrameBefore();
    Status Draw(const ImportRequest& request, const PixelRect& place);

    OwnedImage seen;   // with its opacity behind the colours
    OwnedImage former; // what is seen again after a frame that asks for it
    uint8_t flags = 0; // of the latest frame, and where it lies
    PixelRect latest{};
};
