#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Mathematics/Arithmetic.h"
#include "Platform/Host/Ground/Mathematics/CurveFit.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Mathematics/PointLists.h"

namespace {
// Calls `add` for the points of a cubic segment, from its start to its end.
template <class AddPoint>
void Flatten(PlainPoint start, PlainPoint control1, PlainPoint control2, PlainPoint end, double tolerance,
             AddPoint add) {
    // The furthest that the curve can bend away from a line, by its second differences.
    const double bend =
        std::max((start - control1 * 2 + control2).Length(), (control1 - control2 * 2 + end).Length());
    const double needed = std::ceil(std::sqrt(0.75 * bend / std::max(tolerance, 1 / 65536.0)));
    const int steps = int(std::clamp(needed, 1.0, 10000.0));
    for (int i = 0; i <= steps; ++i) {
        const double t = double(i) / steps, u = 1 - t;
        add(start * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) +
            end * (t * t * t));
    }
}

void FlattenBezier(const ZVFixedPoint segment[4], Fixed tolerance, FlatPointProc add, void* data) {
    Flatten(segment[0], segment[1], segment[2], segment[3], FromFixed(tolerance),
            [&](ZVFixedPoint point) { add(point.h, point.v, data); });
}

Block<PointList> FlattenPoints(const ZVFixedPoint* points, int32_t count, int32_t, double tolerance) {
    std::vector<ZVFixedPoint> lines;
    for (const ZVFixedPoint* segment = points; segment + 4 <= points + count; segment += 4) {
        const auto isSame = [&](int a, int b) {
            return segment[a].v == segment[b].v && segment[a].h == segment[b].h;
        };
        if (isSame(0, 1) && isSame(2, 3)) { // a line stays one
            lines.insert(lines.end(), {segment[0], segment[3]});
            continue;
        }
        ZVFixedPoint before = segment[0];
        bool isFirst = true;
        Flatten(segment[0], segment[1], segment[2], segment[3], tolerance, [&](ZVFixedPoint point) {
            if (!isFirst) lines.insert(lines.end(), {before, point});
            before = point;
            isFirst = false;
        });
    }
    return NewPointList(lines);
}

template <class T> Block<T> NewBlockOf(const std::vector<T>& items) {
    const Block<T> block = AllocateBlock(int64_t(items.size() * sizeof(T)), kMovable);
    if (block) std::copy(items.begin(), items.end(), static_cast<T*>(block));
    return block;
}

bool FlattenCurveOutline(const PathPoint* points, const int32_t* lengths, int16_t contourCount,
                         FlatOutline* result, Fixed scale) {
    const double tolerance = 0.5 / std::max(FromFixed(scale), 1 / 65536.0); // half a pixel
    std::vector<ZVFixedPoint> flat;
    std::vector<int32_t> flatLengths;
    for (int16_t contour = 0; contour < contourCount; ++contour) {
        const size_t first = flat.size();
        const PathPoint* const end = points + lengths[contour];
        for (; points + 4 <= end; points += 4) {
            if (flat.size() > first) flat.pop_back(); // the next segment starts there
            const auto isSame = [](PathPoint a, PathPoint b) { return a.x == b.x && a.y == b.y; };
            const bool isLine = isSame(points[0], points[1]) && isSame(points[2], points[3]);
            Flatten({points[0].x, points[0].y}, {points[1].x, points[1].y}, {points[2].x, points[2].y},
                    {points[3].x, points[3].y}, isLine ? HUGE_VAL : tolerance,
                    [&](ZVFixedPoint point) { flat.push_back(point); });
        }
        points = end;
        flatLengths.push_back(int32_t(flat.size() - first));
    }
    *result = {};
    result->contourCount = contourCount;
    result->points = NewBlockOf(flat);
    result->lengths = NewBlockOf(flatLengths);
    if (result->points && result->lengths) return true;
    DisposeBlock(result->points);
    DisposeBlock(result->lengths);
    *result = {};
    return false;
}

bool FitCurveToPoints(Block<PointList>* points) {
    const PointList& list = **points;
    const std::vector<ZVFixedPoint> path = FitCurve({list.points, list.points + list.count}, 1);
    if (ResizeBlock(points, int64_t(PointListSize(int32_t(path.size()))))) return false;
    (*points)->count = int32_t(path.size());
    std::copy(path.begin(), path.end(), (*points)->points);
    return true;
}
} // namespace

struct Shape {
    FixedRect square;
};

namespace {
Block<Shape> NewShapeFromRect(const FixedRect* square, int32_t, int32_t, int32_t) {
    const Block<Shape> shape = AllocateBlock(sizeof(Shape), kMovable);
    if (shape) shape->square = *square;
    return shape;
}

struct Circle {
    PlainPoint centre;
    double radius;

    explicit Circle(const Shape& shape)
        : centre((FromFixed(shape.square.left) + FromFixed(shape.square.right)) / 2,
                 (FromFixed(shape.square.top) + FromFixed(shape.square.bottom)) / 2),
          radius((FromFixed(shape.square.right) - FromFixed(shape.square.left)) / 2) {}
};

Block<ShapeCrossings> IntersectShapes(const Shape* first, const Shape* second) {
    const Circle circle(*first), other(*second);
    const PlainPoint way = other.centre - circle.centre;
    const double distance = way.Length();

    std::vector<ZVFixedPoint> found;
    if (distance > 0) {
        // How far along the way between the centres the crossings lie, and how far beside it.
        const double along =
            (distance * distance + circle.radius * circle.radius - other.radius * other.radius) /
            (2 * distance);
        const double square = circle.radius * circle.radius - along * along;
        const double aside = square > 0 ? std::sqrt(square) : 0;
        const PlainPoint foot = circle.centre + way * (along / distance);
        const PlainPoint side = PlainPoint(-way.v, way.h) * (aside / distance);
        constexpr double kTouching = 1e-3; // square points, from the rounding of the squares
        if (square > kTouching)
            found = {foot + side, foot - side};
        else if (square >= -kTouching)
            found = {foot};
    }

    const size_t size = sizeof(ShapeCrossings) + found.size() * sizeof(ShapeCrossings::Crossing);
    const Block<ShapeCrossings> crossings = AllocateBlock(int64_t(size), kMovableZeroed);
    if (!crossings) return {};
    crossings->count = int16_t(found.size());
    for (size_t i = 0; i < found.size(); ++i) crossings->crossings[i].point = found[i];
    return crossings;
}
} // namespace

void BuildCurves(GeometryProcs& procs) {
    procs.FlattenBezier = FlattenBezier;
    procs.FlattenPoints = FlattenPoints;
    procs.FlattenCurveOutline = FlattenCurveOutline;
    procs.FitCurveToPoints = FitCurveToPoints;
    procs.NewShapeFromRect = NewShapeFromRect;
    procs.IntersectShapes = IntersectShapes;
}
