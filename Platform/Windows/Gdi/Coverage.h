// How much of each pixel in a row is covered.
#pragma once

#include "Platform/Windows/Gdi/Smooth.h"

namespace gdi {

// Keeps the changes of the coverage from pixel to pixel, which edges alone make. All between them is one run.
class RowCoverage {
public:
    RowCoverage(SmoothPainter& painter, int left, int right);

    // What lies to the right of a piece of an edge gets covered (direction 1), or isn't covered any more
    // (-1). The piece runs from one place to another while it goes down by the height, all in parts of a
    // pixel.
    void Add(int64_t from, int64_t to, int height, int direction);
    // Draws the row, and begins a new one.
    void Draw(int y);

private:
    void Change(int pixel, int change) {
        changes[size_t(pixel)] += change;
        changed[size_t(pixel) / 64] |= uint64_t(1) << pixel % 64;
    }
    void AddInPixel(int pixel, int fromAndTo, int height);
    int NextChanged(int pixel) const;

    SmoothPainter& painter;
    int left, width;
    std::vector<int> changes;
    std::vector<uint64_t> changed; // a bit for each pixel
    std::vector<uint8_t> coverage;
};

} // namespace gdi
