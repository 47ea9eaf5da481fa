// The polygon library takes a time that grows with the crossings of what it is given, and nothing can stop
// it. 12,000 random corners of a small file keep it busy for many minutes. So whoever hands it shapes that
// others have drawn looks at their crossings first.
#pragma once

#include <algorithm>
#include <cmath>
#include <numeric>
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
    double HeightOfCrossing(const Side& other) const {
        const double upper = other.Beside(left, top), lower = other.Beside(right, bottom);
        return top + (bottom - top) * upper / (upper - lower);
    }
};

// A fifth of a second, or one when lots of small holes come of them. Whole drawings have some hundreds.
constexpr double kMostCrossings = 200'000;

// Goes from the top through all sides of the polygons, with those that lie beside each, until it is told to
// stop.
void SweepDown(const ClipperLib::Paths& polygons, const auto& goesOn) {
    std::vector<Side> sides, open;
    for (const ClipperLib::Path& polygon : polygons)
        for (size_t i = 0; i < polygon.size(); ++i) {
            auto from = polygon[i], to = polygon[(i + 1) % polygon.size()];
            if (to.Y < from.Y) std::swap(from, to);
            sides.push_back({double(from.X), double(from.Y), double(to.X), double(to.Y)});
        }
    std::ranges::sort(sides, {}, &Side::top);
    for (const Side& side : sides) {
        std::erase_if(open, [&](const Side& other) { return other.bottom <= side.top; });
        if (!goesOn(side, open)) break;
        open.push_back(side);
    }
}

// Sides that lie beside each other take time, too, and so many of them count as one. It stops soon after the
// most.
inline double CrossingsOf(const ClipperLib::Paths& polygons, double most = kMostCrossings) {
    constexpr double kForNeighbour = 1.0 / 400;
    double crossings = 0;
    SweepDown(polygons, [&](const Side& side, const std::vector<Side>& beside) {
        crossings +=
            kForNeighbour * double(beside.size()) +
            double(std::ranges::count_if(beside, [&](const Side& other) { return side.Crosses(other); }));
        return crossings <= most;
    });
    return crossings;
}

inline bool AreTangled(const ClipperLib::Paths& polygons) {
    return CrossingsOf(polygons) > kMostCrossings;
}

// What they fill, as outlines that cross nothing. The library's own SimplifyPolygons also parts these where
// they touch themselves, which takes it fifteen times as long for a tangle.
inline ClipperLib::Paths Simplified(const ClipperLib::Paths& polygons, ClipperLib::PolyFillType filling) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(polygons, ClipperLib::ptSubject, true);
    ClipperLib::Paths simple;
    clipper.Execute(ClipperLib::ctUnion, simple, filling, filling);
    return simple;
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

// Those that reach into the box around others. The rest can't cut these, and takes time for each.
inline ClipperLib::Paths Near(const ClipperLib::Paths& polygons, const ClipperLib::Paths& others) {
    const ClipperLib::Path box = BoxAround(others);
    ClipperLib::Paths near;
    std::ranges::copy_if(polygons, std::back_inserter(near), [&](const ClipperLib::Path& polygon) {
        const ClipperLib::Path own = BoxAround({polygon});
        return own[0].X <= box[2].X && own[0].Y <= box[2].Y && own[2].X >= box[0].X && own[2].Y >= box[0].Y;
    });
    return near;
}

// What a clip lets through. Of a scribble come hundreds of times as many corners, and whoever goes on with
// them takes minutes.
inline ClipperLib::Paths ClipOf(const ClipperLib::Paths& polygons, ClipperLib::PolyFillType filling) {
    constexpr size_t kMostNew = 20'000, kMostForEach = 2;
    const auto count = [](const ClipperLib::Paths& all) {
        return std::accumulate(
            all.begin(), all.end(), size_t(0),
            [](size_t sum, const ClipperLib::Path& polygon) { return sum + polygon.size(); });
    };
    if (AreTangled(polygons)) return {BoxAround(polygons)};
    ClipperLib::Paths simple = Simplified(polygons, filling);
    if (count(simple) > kMostForEach * count(polygons) + kMostNew) return {BoxAround(polygons)};
    return simple;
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
