#include "Platform/GraphicsFilters/Support/Path.h"

namespace filters {
namespace {
Point PointOnCurve(const Point* curve, double t) {
    const double s = 1 - t;
    return curve[0] * (s * s * s) + curve[1] * (3 * s * s * t) + curve[2] * (3 * s * t * t) +
           curve[3] * (t * t * t);
}

// Where a curve turns back, to the left and right or up and down.
void IncludeTurns(Box& bounds, const Point* curve, double Point::*axis) {
    const double start = curve[0].*axis, first = curve[1].*axis, second = curve[2].*axis,
                 end = curve[3].*axis;
    const double a = end - 3 * second + 3 * first - start, b = second - 2 * first + start, c = first - start;
    if (b * b < a * c) return;
    const double root = -(b + std::copysign(std::sqrt(b * b - a * c), b));
    for (const auto& [above, below] : {std::pair(root, a), std::pair(c, root)})
        if (below != 0 && above / below > 0 && above / below < 1)
            bounds.Include(PointOnCurve(curve, above / below));
}

// The controls of a curve may lie far outside of it.
void IncludeContour(Box& bounds, const Contour& contour) {
    const std::vector<Point>& points = contour.points;
    for (size_t i = 0; i < points.size(); i += 3) bounds.Include(points[i]);
    for (size_t i = 0; contour.isCurved && i + 3 < points.size(); i += 3) {
        Box controls;
        for (const size_t control : {i + 1, i + 2}) controls.Include(points[control]);
        if (bounds.Holds(controls)) continue;
        IncludeTurns(bounds, &points[i], &Point::x);
        IncludeTurns(bounds, &points[i], &Point::y);
    }
}
} // namespace

double Ellipse::AngleOf(Point direction) const {
    const double turn = first.Across(second) < 0 ? -1 : 1;
    return std::atan2(turn * first.Across(direction), turn * direction.Across(second));
}

bool Ellipse::IsCircle() const {
    const double square = first.Along(first), slight = square * 1e-9;
    return std::abs(square - second.Along(second)) <= slight && std::abs(first.Along(second)) <= slight;
}

void Contour::LineTo(Point end) {
    const Point start = points.back();
    points.insert(points.end(), {start, end, end});
}

void Contour::CurveTo(Point first, Point second, Point end) {
    points.insert(points.end(), {first, second, end});
    isCurved = true;
}

void Contour::Close() {
    constexpr double kSamePlace = 1e-3;
    if ((points.back() - points.front()).Length() > kSamePlace)
        LineTo(points.front());
    else
        points.back() = points.front();
    isClosed = true;
}

Box Contour::Bounds() const {
    Box bounds;
    IncludeContour(bounds, *this);
    return bounds;
}

bool Contour::IsUprightRectangle() const {
    if (isCurved || points.size() != 13 || points.front() != points.back()) return false;
    const Point a = points[0], b = points[3], c = points[6], d = points[9];
    return (a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x) ||
           (a.x == b.x && b.y == c.y && c.x == d.x && d.y == a.y);
}

std::vector<Point> Contour::Flattened() const {
    constexpr int kSteps = 16;
    std::vector<Point> corners{points.front()};
    for (size_t i = 0; i + 3 < points.size(); i += 3) {
        const Point* p = &points[i];
        for (int step = 1; step < kSteps && (p[0] != p[1] || p[2] != p[3]); ++step)
            corners.push_back(PointOnCurve(p, double(step) / kSteps));
        corners.push_back(p[3]);
    }
    return corners;
}

Path Path::Through(const std::vector<Point>& points, bool isClosed) {
    Path path;
    for (const Point point : points) path.LineTo(point);
    if (isClosed) path.Close();
    return path;
}

Path Path::Of(const Box& box) {
    return Through(
        {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}, true);
}

Path Path::Of(const Ellipse& ellipse) {
    Path path;
    path.ArcTo(ellipse, 0, kTurn);
    path.Close();
    return path;
}

// What follows a closed contour starts where that did.
Contour& Path::Open(Point start) {
    if (contours.empty() || contours.back().isClosed) MoveTo(contours.empty() ? start : End());
    return contours.back();
}

void Path::MoveTo(Point start) {
    if (!contours.empty() && contours.back().points.size() == 1) contours.pop_back();
    contours.emplace_back().points.reserve(13);
    contours.back().points.push_back(start);
}

void Path::LineTo(Point end) {
    if (contours.empty())
        MoveTo(end);
    else
        Open(end).LineTo(end);
}

void Path::ArcTo(const Ellipse& ellipse, double from, double sweep) {
    if (!(std::abs(sweep) <= 2 * kTurn)) return;
    if (contours.empty() || (End() - ellipse.At(from)).Length() > 1e-3) LineTo(ellipse.At(from));
    const int count = std::max(1, int(std::ceil(std::abs(sweep) / (kTurn / 4) - 1e-9)));
    const double step = sweep / count, reach = 4.0 / 3 * std::tan(step / 4);
    const auto tangent = [&](double angle) { return ellipse.Direction(angle + kTurn / 4) * reach; };
    for (int i = 0; i < count; ++i) {
        const double a = from + i * step, b = a + step;
        CurveTo(ellipse.At(a) + tangent(a), ellipse.At(b) - tangent(b), ellipse.At(b));
    }
}

void Path::Close() {
    if (!contours.empty()) contours.back().Close();
}

Box Path::Bounds() const {
    Box bounds;
    for (const Contour& contour : contours) IncludeContour(bounds, contour);
    return bounds;
}

void Path::MoveBy(Point offset) {
    for (Contour& contour : contours)
        for (Point& point : contour.points) point = point + offset;
}

} // namespace filters
