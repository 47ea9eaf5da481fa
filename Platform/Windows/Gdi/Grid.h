// The grid on which shapes are scanned. Coordinates on it are parts of a pixel, and products of two of them
// fit into 64 bits.
#pragma once

#include "Platform/Windows/Gdi/Geometry.h"
#include <cmath>

namespace gdi {

constexpr int kUnit = 256; // parts of a pixel
// In pixels. What lies outside is drawn at the edge.
constexpr int kGridReach = 1 << 21;
constexpr RECT kGridBounds{-kGridReach, -kGridReach, kGridReach, kGridReach};

struct GridPoint {
    int64_t x, y;
};

inline GridPoint OnGrid(Vector v) {
    const auto convert = [](double value) {
        const double place = Limited(value * kUnit, kGridReach * kUnit) + 0.5;
        return int64_t(place) -
               (place < double(int64_t(place))); // rounded down, in less time than std::floor takes
    };
    return {convert(v.x), convert(v.y)};
}

// Calls back with both ends of each side of the figures, whether they are closed or not.
template <class Callback> void ForSides(const Outline& outline, Callback&& side) {
    size_t start = 0;
    for (const Outline::Figure& figure : outline.figures) {
        GridPoint last = OnGrid(outline.points[figure.end - 1]);
        for (size_t i = start; i < figure.end; i++) {
            const GridPoint point = OnGrid(outline.points[i]);
            side(last, point);
            last = point;
        }
        start = figure.end;
    }
}

} // namespace gdi
