// Outlines on a page: in points from its top left corner, downwards.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <optional>
#include <utility>
#include <vector>

namespace filters {

class Session;

constexpr double kTurn = 2 * std::numbers::pi;

struct Point {
    double x = 0, y = 0;

    Point operator+(Point other) const { return {x + other.x, y + other.y}; }
    Point operator-(Point other) const { return {x - other.x, y - other.y}; }
    Point operator*(double factor) const { return {x * factor, y * factor}; }
    friend bool operator==(Point, Point) = default;

    double Length() const { return std::sqrt(x * x + y * y); }
    double Along(Point other) const { return x * other.x + y * other.y; }
    double Across(Point other) const { return x * other.y - y * other.x; } // positive: it lies clockwise
};

struct Box {
    double left = INFINITY, top = INFINITY, right = -INFINITY, bottom = -INFINITY; // empty

    void Include(Point point) {
        *this = {std::min(left, point.x), std::min(top, point.y), std::max(right, point.x),
                 std::max(bottom, point.y)};
    }
    Box Widened(double by) const { return {left - by, top - by, right + by, bottom + by}; }
    Box Within(const Box& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }
    bool IsEmpty() const { return !(left <= right && top <= bottom); }
    bool Holds(const Box& other) const {
        return left <= other.left && top <= other.top && right >= other.right && bottom >= other.bottom;
    }
    double Width() const { return right - left; }
    double Height() const { return bottom - top; }
    friend bool operator==(const Box&, const Box&) = default;
};

// By its centre and the vectors to the ends of two conjugate diameters. Angles run from the first to the
// second, on the circle that it is made from.
struct Ellipse {
    Point centre, first, second;

    Point Direction(double angle) const { return first * std::cos(angle) + second * std::sin(angle); }
    Point At(double angle) const { return centre + Direction(angle); }
    double AngleOf(Point direction) const;
    bool IsCircle() const;
};

// Its start, then two controls and an end for each segment; those of a straight one lie on its ends.
struct Contour {
    std::vector<Point> points;
    bool isCurved = false;
    bool isClosed = false; // then it ends where it starts

    void LineTo(Point end);
    void CurveTo(Point first, Point second, Point end);
    void Close();

    Box Bounds() const;
    bool IsUprightRectangle() const;

    // The corners of the polygon that it is, or comes near.
    std::vector<Point> Flattened() const;

    friend bool operator==(const Contour&, const Contour&) = default;
};

struct Path {
    std::vector<Contour> contours;

    static Path Through(const std::vector<Point>& points, bool isClosed);
    static Path Of(const Box& box);
    static Path Of(const Ellipse& ellipse);

    // A line or an arc that begins a path starts a contour.
    void MoveTo(Point start);
    void LineTo(Point end);
    void CurveTo(Point first, Point second, Point end) { Open(first).CurveTo(first, second, end); }
    void ArcTo(const Ellipse& ellipse, double from, double sweep);
    void Close();

    Point End() const { return contours.empty() ? Point() : contours.back().points.back(); }
    Box Bounds() const;
    void MoveBy(Point offset);

    friend bool operator==(const Path&, const Path&) = default;

private:
    Contour& Open(Point start);
};

// The host leaves out what lies within an even number of contours. These paths, filled so one after the
// other, cover what a path winds round at all. Loops of opposite turn that only overlap aren't told apart.
// What takes long is work for the session, and one that crosses itself all over comes back as it is.
std::vector<Path> EvenOddParts(Session& session, const Path& path);
// The same as one path, for clips. Where it overlaps itself it comes back as polygons.
Path EvenOddPath(Session& session, const Path& path);

// The host makes no object of more contours. These parts of a path look like the whole as long as its
// contours come in groups that lie apart.
constexpr size_t kMostContours = INT16_MAX;
std::vector<Path> PartsForObjects(const Path& path);

// The strokes of a dashed line, which may lie in a gap as a whole. The lengths are those of strokes and gaps
// by turns; none when there would be too many.
std::optional<Path> CutIntoDashes(const Path& path, const std::vector<double>& lengths, double phase);

} // namespace filters
