#include "TOOLPROJ/Extrude/Conversion/Uniting.h"

#include "Platform/Polygons/Crossings.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <polyclipping/clipper.hpp>

namespace extrude {
namespace {
using ClipperLib::Clipper;
using ClipperLib::Path;
using ClipperLib::Paths;
using ClipperLib::pftNonZero;

Path PathOf(const Contour& contour) {
    Path path;
    for (const auto& [v, h] : contour) path.emplace_back(h, v);
    return path;
}

Contour ContourOf(const Path& path) {
    Contour contour;
    for (const auto& [h, v] : path) contour.push_back({Fixed(v), Fixed(h)});
    return contour;
}

Contours ClosedContoursOf(const Paths& paths) {
    Contours contours;
    for (const Path& path : paths) {
        contours.push_back(ContourOf(path));
        contours.back().push_back(contours.back().front());
    }
    return contours;
}

Paths Combine(ClipperLib::ClipType type, const Paths& first, const Paths& second) {
    Clipper clipper;
    clipper.AddPaths(first, ClipperLib::ptSubject, true);
    clipper.AddPaths(second, ClipperLib::ptClip, true);
    Paths result;
    clipper.Execute(type, result, pftNonZero, pftNonZero);
    return result;
}

FixedRect BoundsOf(const Contours& shape) {
    Contour corners;
    for (const Contour& contour : shape) {
        const FixedRect bounds = FixedPointBounds(contour);
        corners.insert(corners.end(), {{bounds.top, bounds.left}, {bounds.bottom, bounds.right}});
    }
    return FixedPointBounds(corners);
}

// Of a shape, without crossings, so that it adds nothing to the turns of another one.
struct ShapeArea {
    FixedRect bounds;
    Paths paths;

    explicit ShapeArea(const Contours& shape) : bounds(BoundsOf(shape)) {
        for (const Contour& contour : shape) paths.push_back(PathOf(contour));
        ClipperLib::SimplifyPolygons(paths, pftNonZero);
    }
};

std::vector<ShapeArea> AreasOf(const std::vector<Contours>& shapes) {
    return {shapes.begin(), shapes.end()};
}

bool Meet(const FixedRect& a, const FixedRect& b) {
    return a.top <= b.bottom && b.top <= a.bottom && a.left <= b.right && b.left <= a.right;
}

// Or share a part of their edges.
bool Overlap(const ShapeArea& a, const ShapeArea& b) {
    return Meet(a.bounds, b.bounds) &&
           (!Combine(ClipperLib::ctIntersection, a.paths, b.paths).empty() ||
            Combine(ClipperLib::ctUnion, a.paths, b.paths).size() < a.paths.size() + b.paths.size());
}

ZVFixedPoint PointAt(ZVFixedPoint from, ZVFixedPoint to, double part) {
    const auto between = [&](Fixed a, Fixed b) { return Fixed(std::lround(a + (double(b) - a) * part)); };
    return {between(from.v, to.v), between(from.h, to.h)};
}

// The ends of a segment and where it crosses edges, in parts of its length.
std::vector<double> StopsBetween(ZVFixedPoint from, ZVFixedPoint to, const Paths& areas) {
    std::vector<double> stops{0, 1};
    const double h = double(to.h) - from.h, v = double(to.v) - from.v;
    const auto aside = [&](ClipperLib::IntPoint point) {
        return h * double(point.Y - from.v) - v * double(point.X - from.h);
    };
    for (const Path& area : areas)
        for (size_t i = 0; i < area.size(); ++i) {
            const ClipperLib::IntPoint start = area[i], end = area[(i + 1) % area.size()];
            const double before = aside(start), after = aside(end);
            if ((before < 0) == (after < 0)) continue;
            const double way = before / (before - after);
            const double x = double(start.X) + way * double(end.X - start.X) - from.h,
                         y = double(start.Y) + way * double(end.Y - start.Y) - from.v;
            const double part = (x * h + y * v) / (h * h + v * v);
            if (part > 0 && part < 1) stops.push_back(part);
        }
    std::ranges::sort(stops);
    return stops;
}

// Or on an edge.
bool IsWithin(const Paths& areas, ZVFixedPoint point) {
    bool isInside = false;
    for (const Path& area : areas) {
        const int place = ClipperLib::PointInPolygon({point.h, point.v}, area);
        if (place < 0) return true;
        isInside ^= place > 0;
    }
    return isInside;
}

double LengthOf(const Contour& line) {
    double length = 0;
    for (size_t i = 1; i < line.size(); ++i)
        length += std::hypot(double(line[i].v) - line[i - 1].v, double(line[i].h) - line[i - 1].h);
    return length;
}
} // namespace

Contours WithoutCrossings(const Contours& shape) {
    constexpr double kMostCrossings = 20'000; // a solid has far fewer points than would come of them
    Paths paths;
    for (const Contour& contour : shape) paths.push_back(PathOf(contour));
    if (polygons::CrossingsOf(paths, kMostCrossings) > kMostCrossings) return shape;
    Clipper clipper(ClipperLib::ioStrictlySimple | ClipperLib::ioPreserveCollinear);
    clipper.AddPaths(paths, ClipperLib::ptSubject, true);
    Paths result;
    clipper.Execute(ClipperLib::ctUnion, result, ClipperLib::pftEvenOdd);
    return ClosedContoursOf(result);
}

std::vector<Contours> United(std::vector<Contours> shapes) {
    const std::vector<ShapeArea> areas = AreasOf(shapes);
    std::vector<std::vector<size_t>> heaps; // of which each overlaps another one
    for (size_t shape = 0; shape < shapes.size(); ++shape) {
        std::vector<size_t> heap;
        std::erase_if(heaps, [&](const std::vector<size_t>& other) {
            if (std::ranges::none_of(other, [&](size_t each) { return Overlap(areas[each], areas[shape]); }))
                return false;
            heap.insert(heap.end(), other.begin(), other.end());
            return true;
        });
        heap.push_back(shape);
        heaps.push_back(std::move(heap));
    }
    std::vector<Contours> united;
    for (const std::vector<size_t>& heap : heaps) {
        Contours& whole = united.emplace_back();
        if (heap.size() == 1) {
            whole = std::move(shapes[heap.front()]);
            continue;
        }
        Paths together;
        for (const size_t shape : heap) std::ranges::copy(areas[shape].paths, std::back_inserter(together));
        whole = ClosedContoursOf(Combine(ClipperLib::ctUnion, together, {}));
    }
    return united;
}

Contours PartsBeside(const std::vector<Contours>& shapes, const Contours& lines) {
    constexpr double kLeftOver = kFixedOne; // of a line that ends on a bow, which is straight pieces here
    const std::vector<ShapeArea> areasOfAll = AreasOf(shapes);
    Contours parts;
    for (const Contour& line : lines) {
        Paths areas;
        for (const ShapeArea& area : areasOfAll)
            if (Meet(area.bounds, FixedPointBounds(line)))
                std::ranges::copy(area.paths, std::back_inserter(areas));
        Contour part;
        const auto finish = [&] {
            if (areas.empty() || LengthOf(part) > kLeftOver) parts.push_back(part);
            part.clear();
        };
        for (size_t i = 1; i < line.size(); ++i) {
            const std::vector<double> stops = StopsBetween(line[i - 1], line[i], areas);
            for (size_t k = 1; k < stops.size(); ++k) {
                if (IsWithin(areas, PointAt(line[i - 1], line[i], (stops[k - 1] + stops[k]) / 2))) {
                    finish();
                    continue;
                }
                if (part.empty()) part.push_back(PointAt(line[i - 1], line[i], stops[k - 1]));
                part.push_back(PointAt(line[i - 1], line[i], stops[k]));
            }
        }
        finish();
    }
    return parts;
}
} // namespace extrude
