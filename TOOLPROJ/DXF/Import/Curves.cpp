#include "TOOLPROJ/DXF/Import/Curves.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Objects.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {
constexpr int16_t kFrameControl = 16;
constexpr int16_t kCurveControl = 22;

// Page points, for sums that don't overflow.
struct Point {
    double v, h;
};
Point Mix(const Point& a, const Point& b, double part) {
    return {a.v + part * (b.v - a.v), a.h + part * (b.h - a.h)};
}
ZVFixedPoint ToPage(const Point& point) {
    return {Fixed(std::lround(point.v)), Fixed(std::lround(point.h))};
}

template <class Test>
std::vector<Point> ControlPoints(const std::vector<DxfVertex>& vertices, Test isControl) {
    std::vector<Point> points;
    for (const DxfVertex& vertex : vertices)
        if (isControl(vertex.flags)) points.push_back({double(vertex.point.v), double(vertex.point.h)});
    return points;
}

// A uniform cubic B-spline that begins and ends in its outer control points.
class Spline {
public:
    explicit Spline(std::vector<Point> control) : control(std::move(control)) {}
    int SpanCount() const { return int(control.size()) - 3; }

    // The Bezier points of a span are the values of its polar form at its two ends.
    std::array<Point, 4> BezierOf(int span) const {
        const double a = span, b = span + 1;
        return {Blossom(span, {a, a, a}), Blossom(span, {a, a, b}), Blossom(span, {a, b, b}),
                Blossom(span, {b, b, b})};
    }

private:
    double Knot(int index) const { return std::clamp(index - 3, 0, SpanCount()); }

    Point Blossom(int span, const std::array<double, 3>& arguments) const {
        std::array<Point, 4> points;
        std::copy_n(control.begin() + span, 4, points.begin());
        for (int round = 1; round <= 3; ++round)
            for (int index = 3; index >= round; --index) {
                const double from = Knot(span + index), to = Knot(span + index + 4 - round);
                points[size_t(index)] = Mix(points[size_t(index - 1)], points[size_t(index)],
                                            (arguments[size_t(round - 1)] - from) / (to - from));
            }
        return points[3];
    }

    std::vector<Point> control;
};

// The uniform cubic B-spline of a ring of control points, which it runs near.
ObjectRef MakeClosedCurve(const std::vector<Point>& control) {
    const size_t count = control.size();
    std::vector<ZVFixedPoint> points;
    for (size_t index = 0; index < count; ++index) {
        const Point &p0 = control[index], &p1 = control[(index + 1) % count],
                    &p2 = control[(index + 2) % count], &p3 = control[(index + 3) % count];
        const Point first = Mix(p1, p2, 1.0 / 3), second = Mix(p1, p2, 2.0 / 3);
        points.push_back(ToPage(Mix(Mix(p0, p1, 2.0 / 3), first, 0.5)));
        points.push_back(ToPage(first));
        points.push_back(ToPage(second));
        points.push_back(ToPage(Mix(second, Mix(p2, p3, 1.0 / 3), 0.5)));
    }
    return NewDxfPath(kObjKindBezier, points);
}
} // namespace

ObjectRef FitDxfSplinePolyline(const std::vector<DxfVertex>& vertices, bool isClosed) {
    std::vector<Point> control = ControlPoints(vertices, [](int16_t flags) { return flags & kFrameControl; });
    if (control.size() <= 3) return kNoObject;
    if (isClosed) return MakeClosedCurve(control);
    const Spline spline(std::move(control));
    std::vector<ZVFixedPoint> points;
    for (int span = 0; span < spline.SpanCount(); ++span)
        for (const Point& point : spline.BezierOf(span)) points.push_back(ToPage(point));
    return NewDxfPath(kObjKindBezier, points);
}

ObjectRef FitDxfCurvePolyline(const std::vector<DxfVertex>& vertices) {
    const std::vector<Point> control =
        ControlPoints(vertices, [](int16_t flags) { return flags == kCurveControl; });
    return control.size() <= 3 ? kNoObject : MakeClosedCurve(control);
}
