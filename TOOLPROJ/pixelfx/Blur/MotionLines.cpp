#include "TOOLPROJ/pixelfx/Blur/MotionLines.h"

#include <algorithm>
#include <cstdlib>

namespace {
// Goes one pixel at a time along the longer of the two steps, and beside it whenever the error demands it.
struct Walker {
    int32_t longStep, shortStep;
    bool isFlat;  // the columns are the longer way
    int32_t down; // 1 when the line falls to the right
    int32_t row, column;
    int32_t error;

    void Go(int32_t way) {
        int32_t& along = isFlat ? column : row;
        int32_t& beside = isFlat ? row : column;
        along += isFlat ? way : way * down;
        error += 2 * shortStep;
        if (error > longStep) {
            beside += isFlat ? way * down : way;
            error -= 2 * longStep;
        }
    }
};

bool Holds(const ShortRect& rect, int32_t row, int32_t column) {
    return row >= rect.top && row < rect.bottom && column >= rect.left && column < rect.right;
}
bool Holds(const ShortRect& rect, const LinePixel& pixel) {
    return Holds(rect, pixel.row, pixel.column);
}

// The error that is left when the line has gone forward from the start until it is out of the image.
int32_t ErrorAtEdge(const Walker& start, const ShortPoint& imageSize) {
    const int32_t rows = start.down == 1 ? imageSize.v - start.row : start.row + 1;
    const int32_t columns = imageSize.h - start.column;
    const int64_t along = start.isFlat ? columns : rows, beside = start.isFlat ? rows : columns;
    int64_t steps = along;
    if (start.shortStep)
        steps = std::min(steps, start.longStep * (2 * beside - 1) / (2 * start.shortStep) + 1);
    const int64_t turns = 2 * start.longStep;
    const int64_t error = 2 * start.shortStep * steps % turns;
    return int32_t(error > start.longStep ? error - turns : error);
}
} // namespace

LinePart TraceLine(const LineDirection& direction, const ShortRect& bounds, const ShortRect& area,
                   ShortPoint start, LinePixel* pixels) {
    const int32_t rise = std::abs(direction.stepY);
    const bool isFlat = rise < direction.stepX;
    const Walker atStart{isFlat ? direction.stepX : rise,
                         isFlat ? rise : direction.stepX,
                         isFlat,
                         direction.stepY < 0 ? 1 : -1,
                         start.v,
                         start.h,
                         0};
    const int32_t middle = std::max(bounds.right - bounds.left, bounds.bottom - bounds.top);

    LinePart part{middle, middle, middle, middle};
    for (Walker walker = atStart; Holds(bounds, walker.row, walker.column); walker.Go(1))
        pixels[part.end++] = {int16_t(walker.row), int16_t(walker.column)};

    // The way back goes on with the error that the way forward has left at the edge of the image.
    Walker walker = atStart;
    walker.error = ErrorAtEdge(atStart, direction.imageSize);
    for (walker.Go(-1); Holds(bounds, walker.row, walker.column); walker.Go(-1))
        pixels[--part.first] = {int16_t(walker.row), int16_t(walker.column)};

    while (part.firstInside > part.first && Holds(area, pixels[part.firstInside - 1])) --part.firstInside;
    while (part.lastInside + 1 < part.end && Holds(area, pixels[part.lastInside + 1])) ++part.lastInside;
    return part;
}
