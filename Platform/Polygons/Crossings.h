// The polygon library takes a time that grows with the crossings of what it is given, and nothing can stop
// it. 12,000 random corners of a small file keep it busy for many minutes. So whoever hands it shapes that
// others have drawn looks at their crossings first.
#pragma once

#include <algorithm>
#include <cmath>
#include <polyclipping/clipper.hpp>

namespace polygons {

struct Side {
    double left, top, right, bottom; // of its ends, the upper one first

    // On which side of this one a point lies.
    double Beside(double x, double y) const {
        return (right - left) * (y - top) - (bottom - top) * (x - left);
    }
    bool Crosses(const Side& other) const {
        return Beside(other.left, other.top) * Beside(other.right, other.bottom) < 0 &&
               other.Beside(left, top) * other.Beside(right, bottom) < 0;
    }
};

constexpr double kMostCrossings = 500'000; // half a second, or three when lots of small holes come of them

// Among all sides of the polygons. Sides that lie beside each other take time, too, and so many of them count
// as one. It stops soon after the most.
inline double CrossingsOf(const ClipperLib::Paths& polygons, double most = kMostCrossings) {
    constexpr double kForNeighbour = 1.0 / 400;
    std::vector<Side> sides, open;
    for (const ClipperLib::Path& polygon : polygons)
        for (size_t i = 0; i < polygon.size(); ++i) {
            auto from = polygon[i], to = polygon[(i + 1) % polygon.size()];
            if (to.Y < from.Y) std::swap(from, to);
            sides.push_back({double(from.X), double(from.Y), double(to.X), double(to.Y)});
        }
    std::ranges::sort(sides, {}, &Side::top);
    double crossings = 0;
    for (const Side& side : sides) {
        std::erase_if(open, [&](const Side& other) { return other.bottom <= side.top; });
        crossings +=
            kForNeighbour * double(open.size()) +
            double(std::ranges::count_if(open, [&](const Side& other) { return side.Crosses(other); }));
        if (crossings > most) break;
        open.push_back(side);
    }
    return crossings;
}

inline bool AreTangled(const ClipperLib::Paths& polygons) {
    return CrossingsOf(polygons) > kMostCrossings;
}

// The way around all that they enclose, to stand for a clip that is tangled.
inline ClipperLib::Path BoxAround(const ClipperLib::Paths& polygons) {
    ClipperLib::IntPoint least, most;
    bool isFirst = true;
    for (const ClipperLib::Path& polygon : polygons)
        for (const ClipperLib::IntPoint corner : polygon) {
            if (isFirst) least = most = corner;
            isFirst = false;
            least = {std::min(least.X, corner.X), std::min(least.Y, corner.Y)};
            most = {std::max(most.X, corner.X), std::max(most.Y, corner.Y)};
        }
    return {least, {most.X, least.Y}, most, {least.X, most.Y}};
}

// The part of closed polygons within a box, as one polygon for each: it runs along the box where it leaves
// it.
inline ClipperLib::Paths WithinBox(ClipperLib::Paths polygons, const ClipperLib::Path& box) {
    using Coordinate = ClipperLib::cInt ClipperLib::IntPoint::*;
    const auto cut = [&](Coordinate along, Coordinate across, ClipperLib::cInt edge, bool keepsLess) {
        const auto isKept = [&](const ClipperLib::IntPoint& corner) {
            return keepsLess ? corner.*along <= edge : corner.*along >= edge;
        };
        for (ClipperLib::Path& polygon : polygons) {
            ClipperLib::Path kept;
            for (size_t i = 0; i < polygon.size(); ++i) {
                const ClipperLib::IntPoint from = polygon[i ? i - 1 : polygon.size() - 1], to = polygon[i];
                if (isKept(from) != isKept(to)) {
                    const double way = double(edge - from.*along) / double(to.*along - from.*along);
                    ClipperLib::IntPoint onEdge;
                    onEdge.*along = edge;
                    onEdge.*across = from.*across + std::llround(way * double(to.*across - from.*across));
                    kept.push_back(onEdge);
                }
                if (isKept(to)) kept.push_back(to);
            }
            polygon = std::move(kept);
        }
    };
    constexpr Coordinate kX = &ClipperLib::IntPoint::X, kY = &ClipperLib::IntPoint::Y;
    cut(kX, kY, box[0].X, false);
    cut(kX, kY, box[2].X, true);
    cut(kY, kX, box[0].Y, false);
    cut(kY, kX, box[2].Y, true);
    std::erase_if(polygons, [](const ClipperLib::Path& polygon) { return polygon.size() < 3; });
    return polygons;
}

} // namespace polygons
