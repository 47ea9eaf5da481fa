// The straight lines of pixels that an image is blurred along. Each begins at an edge of the image and goes
// to the right, one pixel at a time along the longer of its two steps, and beside it whenever the slope
// demands.
#pragma once

#include "Core/API/Types.h"

struct Range {
    int32_t first, end;
    bool IsEmpty() const { return first >= end; }
};

// What all lines of one blur have in common.
class LineShape {
public:
    // The steps lead to the right, at least 1, and up, not 0.
    LineShape(int32_t stepX, int32_t stepY);

    bool IsFlat() const { return isFlat; } // the columns are the longer way
    int32_t Down() const { return down; }  // 1 when the line falls to the right, else -1

    // How many pixels the line is away from its start's row or column after a number of steps.
    int32_t BesideAfter(int32_t steps) const;

private:
    friend class Line;
    int32_t FirstStepBeside(int32_t pixels) const;

    bool isFlat;
    int32_t down;
    int32_t longStep, shortStep;
};

// Its pixels are counted in steps from the start, where it is 0; those before it have negative numbers.
class Line {
public:
    Line(const LineShape& shape, ShortPoint imageSize, ShortPoint start);

    Range All() const { return all; } // within the image
    Range PartIn(const ShortRect& rect) const;

private:
    // A rectangle's rows and columns, seen from the start in the direction of the line.
    struct Sides {
        Range along, beside;
    };
    Sides SidesOf(const ShortRect& rect) const;

    const LineShape& shape;
    ShortPoint start;
    Range all;
};
