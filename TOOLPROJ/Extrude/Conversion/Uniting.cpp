#include "TOOLPROJ/Extrude/Conversion/Uniting.h"

#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <polyclipping/clipper.hpp>
#include <span>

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

// Without crossings, so that it adds nothing to the turns of another one.
Paths AreaOf(const Contours& shape) {
    Paths area;
    for (const Contour& contour : shape) area.push_back(PathOf(contour));
    ClipperLib::SimplifyPolygons(area, pftNonZero);
    return area;
}

Contour ContourOf(const Path& path) {
    Contour contour;
    for (const auto& [h, v] : path) contour.push_back({Fixed(v), Fixed(h)});
    return contour;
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

bool Meet(const FixedRect& a, const FixedRect& b) {
    return a.top <= b.bottom && b.top <= a.bottom && a.left <= b.right && b.left <= a.right;
}

// Or share a part of their edges.
bool Overlap(const Contours& a, const Contours& b) {
    if (!Meet(BoundsOf(a), BoundsOf(b))) return false;
    const Paths one = AreaOf(a), other = AreaOf(b);
    return !Combine(ClipperLib::ctIntersection, one, other).empty() ||
           Combine(ClipperLib::ctUnion, one, other).size() < one.size() + other.size();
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

std::vector<Contours> United(std::vector<Contours> shapes) {
    std::vector<std::vector<Contours>> heaps; // of which each overlaps another one
    for (Contours& shape : shapes) {
        std::vector<Contours> heap;
        std::erase_if(heaps, [&](std::vector<Contours>& other) {
            if (std::ranges::none_of(other, [&](const Contours& each) { return Overlap(each, shape); }))
                return false;
            std::ranges::move(other, std::back_inserter(heap));
            return true;
        });
        heap.push_back(std::move(shape));
        heaps.push_back(std::move(heap));
    }
    shapes.clear();
    for (std::vector<Contours>& heap : heaps) {
        Contours& whole = shapes.emplace_back(std::move(heap.front()));
        if (heap.size() == 1) continue;
        Paths areas = AreaOf(whole);
        for (const Contours& shape : std::span(heap).subspan(1))
            std::ranges::copy(AreaOf(shape), std::back_inserter(areas));
        whole.clear();
        for (const Path& path : Combine(ClipperLib::ctUnion, areas, {})) {
            whole.push_back(ContourOf(path));
            whole.back().push_back(whole.back().front());
        }
    }
    return shapes;
}

Contours PartsBeside(const std::vector<Contours>& shapes, const Contours& lines) {
    constexpr double kLeftOver = kFixedOne; // of a line that ends on a bow, which is straight pieces here
    Contours parts;
    for (const Contour& line : lines) {
        Paths areas;
        for (const Contours& shape : shapes)
            if (Meet(BoundsOf(shape), FixedPointBounds(line)))
                std::ranges::copy(AreaOf(shape), std::back_inserter(areas));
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
