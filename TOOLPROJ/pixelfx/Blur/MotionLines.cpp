#include "TOOLPROJ/pixelfx/Blur/MotionLines.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

LineShape::LineShape(int32_t stepX, int32_t stepY)
    : isFlat(std::abs(stepY) < stepX), down(stepY < 0 ? 1 : -1), longStep(std::abs(stepY)), shortStep(stepX) {
    if (isFlat) std::swap(longStep, shortStep);
}

// Each step along adds the slope to an error, and more than half a pixel of it leads one pixel beside.
int32_t LineShape::BesideAfter(int32_t steps) const {
    return steps <= 0 ? 0 : (2 * shortStep * steps + longStep - 1) / (2 * longStep);
}

int32_t LineShape::FirstStepBeside(int32_t pixels) const {
    if (pixels <= 0) return INT32_MIN;
    return (2 * pixels - 1) * longStep / (2 * shortStep) + 1;
}

Line::Line(const LineShape& shape, ShortPoint imageSize, ShortPoint start) : shape(shape), start(start) {
    const Sides image = SidesOf({0, 0, imageSize.v, imageSize.h});
    all.end = std::min(image.along.end, shape.FirstStepBeside(image.beside.end));
    // The way back goes on with the error that the way forward has left at the edge of the image. It stays on
    // the start's edge, and leaves the image with its first pixel beside.
    const int32_t error = 2 * (shape.shortStep * all.end - shape.longStep * shape.BesideAfter(all.end));
    all.first = std::max(image.along.first, (error - shape.longStep) / (2 * shape.shortStep));
}

Line::Sides Line::SidesOf(const ShortRect& rect) const {
    Range rows{rect.top - start.v, rect.bottom - start.v};
    const Range columns{rect.left - start.h, rect.right - start.h};
    if (shape.down < 0) rows = {1 - rows.end, 1 - rows.first};
    return shape.isFlat ? Sides{columns, rows} : Sides{rows, columns};
}

Range Line::PartIn(const ShortRect& rect) const {
    const Sides sides = SidesOf(rect);
    return {std::max({all.first, sides.along.first, shape.FirstStepBeside(sides.beside.first)}),
            std::min({all.end, sides.along.end, shape.FirstStepBeside(sides.beside.end)})};
}
