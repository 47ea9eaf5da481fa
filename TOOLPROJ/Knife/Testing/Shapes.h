// Paths for tests, and their measures.
#pragma once

#include "TOOLPROJ/Knife/Engine/PathEngine.h"

#include <polyclipping/clipper.hpp>

#include <numbers>

namespace knife {

inline BezierPathSet PathOf(const std::vector<Cubic>& segments, int32_t id = 1) {
    BezierPathSet path{{}, {static_cast<int32_t>(4 * segments.size())}, {id}};
    for (const Cubic& segment : segments)
        path.points.insert(path.points.end(), segment.begin(), segment.end());
    return path;
}

inline BezierPathSet Polyline(const std::vector<Point>& points, int32_t id = 1) {
    std::vector<Cubic> segments;
    for (size_t i = 1; i < points.size(); ++i) segments.push_back(StraightCubic(points[i - 1], points[i]));
    return PathOf(segments, id);
}

inline BezierPathSet Polygon(std::vector<Point> corners, int32_t id = 1) {
    corners.push_back(corners.front());
    return Polyline(corners, id);
}

inline BezierPathSet Square(double left, double top, double side, int32_t id = 1) {
    return Polygon({{left, top}, {left + side, top}, {left + side, top + side}, {left, top + side}}, id);
}

inline BezierPathSet Oval(Point centre, double radiusX, double radiusY, int32_t id = 1) {
    constexpr double kHandle = 0.5522847498;
    const Point spokes[] = {{radiusX, 0}, {0, radiusY}, {-radiusX, 0}, {0, -radiusY}, {radiusX, 0}};
    std::vector<Cubic> quarters;
    for (int i = 0; i < 4; ++i) {
        const Point from = centre + spokes[i], to = centre + spokes[i + 1];
        quarters.push_back({from, from + spokes[i + 1] * kHandle, to + spokes[i] * kHandle, to});
    }
    return PathOf(quarters, id);
}

// A smooth curve through the points.
inline BezierPathSet Spline(const std::vector<Point>& points, bool isClosed, int32_t id = 1) {
    const int count = static_cast<int>(points.size());
    const auto at = [&](int i) {
        return points[isClosed ? (i + count) % count : std::clamp(i, 0, count - 1)];
    };
    std::vector<Cubic> segments;
    for (int i = 0; i < count - !isClosed; ++i)
        segments.push_back(
            {at(i), at(i) + (at(i + 1) - at(i - 1)) / 6, at(i + 1) - (at(i + 2) - at(i)) / 6, at(i + 1)});
    return PathOf(segments, id);
}

// One path with the sub-paths of both.
inline BezierPathSet operator+(BezierPathSet a, const BezierPathSet& b) {
    a.points.insert(a.points.end(), b.points.begin(), b.points.end());
    a.counts.insert(a.counts.end(), b.counts.begin(), b.counts.end());
    return a;
}

inline Point Heading(double turns) {
    return {std::cos(2 * std::numbers::pi * turns), std::sin(2 * std::numbers::pi * turns)};
}

inline void Turn(BezierPathSet& path, double turns) {
    const Point along = Heading(turns), aside{-along.y, along.x};
    for (Point& point : path.points) point = along * point.x + aside * point.y;
}

inline Cubic SegmentAt(const BezierPathSet& path, size_t first) {
    return {path.points[first], path.points[first + 1], path.points[first + 2], path.points[first + 3]};
}

// Of a piece, whose holes run against its boundary.
inline double AreaOf(const BezierPathSet& path) {
    double area = 0;
    for (size_t i = 0; i < path.points.size(); i += 4)
        area += EdgeAreaTerm(SegmentAt(path, i), path.points[0]);
    return area;
}

// The segments' start points, and points of the curves that leave them at most `tolerance` from the lines.
inline std::vector<std::vector<Point>> Flatten(const BezierPathSet& path, double tolerance) {
    std::vector<std::vector<Point>> lines;
    size_t first = 0;
    for (const int32_t count : path.counts) {
        std::vector<Point>& line = lines.emplace_back(1, path.points[first]);
        for (const size_t end = first + count; first < end; first += 4) {
            const Cubic p = SegmentAt(path, first);
            const bool isStraight = AreJoined(p[0], p[1]) && AreJoined(p[2], p[3]);
            const double bend =
                std::max(VectorLength(p[0] - p[1] * 2 + p[2]), VectorLength(p[1] - p[2] * 2 + p[3]));
            const int steps = isStraight ? 1 : 1 + static_cast<int>(std::sqrt(0.75 * bend / tolerance));
            for (int i = 1; i <= steps; ++i) line.push_back(Evaluate(p, double(i) / steps).point);
        }
    }
    return lines;
}

inline double LengthOf(const BezierPathSet& path, double tolerance) {
    double length = 0;
    for (const std::vector<Point>& line : Flatten(path, tolerance))
        for (size_t i = 1; i < line.size(); ++i) length += VectorLength(line[i] - line[i - 1]);
    return length;
}

constexpr double kClipperUnits = 1 << 20; // for one of ours

inline ClipperLib::Paths ToClipper(const BezierPathSet& path, double tolerance) {
    ClipperLib::Paths polygons;
    for (const std::vector<Point>& line : Flatten(path, tolerance)) {
        ClipperLib::Path& polygon = polygons.emplace_back();
        for (const Point point : line)
            polygon.emplace_back(std::llround(point.x * kClipperUnits),
                                 std::llround(point.y * kClipperUnits));
    }
    return polygons;
}

inline ClipperLib::Paths Clip(ClipperLib::ClipType operation, const ClipperLib::Paths& a,
                              const ClipperLib::Paths& b) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(a, ClipperLib::ptSubject, true);
    clipper.AddPaths(b, ClipperLib::ptClip, true);
    ClipperLib::Paths result;
    clipper.Execute(operation, result);
    return result;
}

inline double AreaOf(const ClipperLib::Paths& clipped) {
    double area = 0;
    for (const ClipperLib::Path& polygon : clipped) area += ClipperLib::Area(polygon);
    return area / kClipperUnits / kClipperUnits;
}

} // namespace knife
