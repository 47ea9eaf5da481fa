// Where a marquee lies for a place of the pointer, and the mask of an oval one. All in pixels of the image.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Pixels.h"

enum class MarqueeShape { kRectangle, kOval, kRow, kColumn };

struct Marquee {
    MarqueeShape shape;
    PixelRect image;
    POINT anchor;
    int32_t fixedWidth, fixedHeight; // 0: the drag gives the size

    // Shift makes it square, Control centres it on the anchor. Within the image; it may be empty.
    PixelRect DraggedTo(POINT pointer, int16_t keys) const;
    // After a click, which was no drag.
    PixelRect Clicked(bool centresFixedSize) const;
};

// The part of an oval's mask that lies in a rectangle inside its bounds; the rim is a little soft.
void RenderSoftOval(const PixelRect& oval, const PixelRect& part, OutRows mask);
