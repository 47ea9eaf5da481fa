// Straight lines of pixels through an image.
#pragma once

#include "Core/API/Types.h"

struct LineDirection {
    int32_t stepX, stepY; // to the right, never negative, and up
    ShortPoint imageSize;
};
struct LinePixel {
    int16_t row, column;
};
// Places in the list of a line's pixels.
struct LinePart {
    int32_t first, end;              // within `bounds`
    int32_t firstInside, lastInside; // within `area`
};

// Lists the pixels of the line through `start` that lie within `bounds`, in the order of the direction. The
// start lies within `area`, which lies within `bounds`. The list has room for twice the longer side of the
// bounds and two more.
LinePart TraceLine(const LineDirection& direction, const ShortRect& bounds, const ShortRect& area,
                   ShortPoint start, LinePixel* pixels);
