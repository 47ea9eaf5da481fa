#include "Platform/Host/Document/Objects/Outlines.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

namespace {
bool IsSame(PathPoint a, PathPoint b) {
    return a.x == b.x && a.y == b.y;
}

PathPoint Between(PathPoint a, PathPoint b, double t) {
    return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t};
}

double Distance(PathPoint a, PathPoint b) {
    return std::hypot(b.x - a.x, b.y - a.y);
}

} // namespace

double DistanceToLine(PathPoint point, PathPoint start, PathPoint end) {
    const double h = end.x - start.x, v = end.y - start.y;
    const double square = h * h + v * v;
    const double along = square > 0 ? ((point.x - start.x) * h + (point.y - start.y) * v) / square : 0;
    return Distance(point, Between(start, end, std::clamp(along, 0.0, 1.0)));
}

namespace {
struct Extent {
    double left, top, right, bottom;

    explicit Extent(PathPoint point) : left(point.x), top(point.y), right(point.x), bottom(point.y) {}
    void Include(PathPoint point) {
        left = std::min(left, point.x);
        right = std::max(right, point.x);
        top = std::min(top, point.y);
        bottom = std::max(bottom, point.y);
    }
    FixedRect Rect() const { return {ToFixed(top), ToFixed(left), ToFixed(bottom), ToFixed(right)}; }
};

PathPoint PointOnCurve(const PathPoint* curve, double t) {
    const PathPoint a = Between(curve[0], curve[1], t);
    const PathPoint b = Between(curve[1], curve[2], t);
    const PathPoint c = Between(curve[2], curve[3], t);
    return Between(Between(a, b, t), Between(b, c, t), t);
}

// Adds where the curve turns back in one direction, given its four coordinates there.
void IncludeTurns(Extent& extent, const PathPoint* curve, double p0, double p1, double p2, double p3) {
    const double a = p3 - 3 * p2 + 3 * p1 - p0;
    const double b = 2 * (p2 - 2 * p1 + p0);
    const double c = p1 - p0;
    const auto include = [&](double t) {
        if (t > 0 && t < 1) extent.Include(PointOnCurve(curve, t));
    };
    if (std::abs(a) < 1e-12) {
        if (b != 0) include(-c / b);
        return;
    }
    const double discriminant = b * b - 4 * a * c;
    if (discriminant < 0) return;
    include((-b + std::sqrt(discriminant)) / (2 * a));
    include((-b - std::sqrt(discriminant)) / (2 * a));
}

void IncludeCurve(Extent& extent, const PathPoint* curve) {
    for (int i = 0; i < 4; i += 3) extent.Include(curve[i]);
    IncludeTurns(extent, curve, curve[0].x, curve[1].x, curve[2].x, curve[3].x);
    IncludeTurns(extent, curve, curve[0].y, curve[1].y, curve[2].y, curve[3].y);
}

void AddLine(Contour& contour, PathPoint to) {
    const PathPoint from = contour.points.empty() ? to : contour.points.back();
    contour.points.insert(contour.points.end(), {from, from, to, to});
}

Contour LinesThrough(std::span<const PathPoint> points) {
    Contour contour;
    for (size_t i = 1; i < points.size(); ++i)
        contour.points.insert(contour.points.end(), {points[i - 1], points[i - 1], points[i], points[i]});
    contour.isClosed = points.size() > 2 && IsSame(points.front(), points.back());
    return contour;
}

// The part of an ellipse around a centre, with angles from the top clockwise; a quarter or less for each
// segment.
void AddArc(Contour& contour, PathPoint centre, double radiusH, double radiusV, double start, double sweep) {
    const int count = std::max(1, int(std::ceil(std::abs(sweep) / 90 - 1e-9)));
    const double step = sweep / count * std::numbers::pi / 180;
    const double reach = 4.0 / 3 * std::tan(step / 4);
    for (int i = 0; i < count; ++i) {
        const double a = start * std::numbers::pi / 180 + i * step;
        const auto at = [&](double angle, double along) {
            return PathPoint{centre.x + radiusH * (std::sin(angle) + along * std::cos(angle)),
                             centre.y - radiusV * (std::cos(angle) - along * std::sin(angle))};
        };
        const PathPoint from = contour.points.empty() ? at(a, 0) : contour.points.back();
        contour.points.insert(contour.points.end(),
                              {from, at(a, reach), at(a + step, -reach), at(a + step, 0)});
    }
}

Outline CurvesIn(const PointList& list) {
    Outline outline;
    for (int32_t i = 0; i + 3 < list.count; i += 4) {
        const PathPoint start = ToPathPoint(list.points[i]);
        if (outline.empty() || !IsSame(outline.back().points.back(), start)) outline.emplace_back();
        for (int32_t j = i; j < i + 4; ++j) outline.back().points.push_back(ToPathPoint(list.points[j]));
    }
    for (Contour& contour : outline) contour.isClosed = IsSame(contour.points.front(), contour.points.back());
    return outline;
}

Outline LinesIn(const PointList& list) {
    std::vector<PathPoint> points;
    for (int32_t i = 0; i < list.count; ++i) points.push_back(ToPathPoint(list.points[i]));
    Contour contour = LinesThrough(points);
    return contour.points.empty() ? Outline{} : Outline{contour};
}

// The owner's block may hold several lists, one behind the other.
Outline OwnerOutline(const Object& object) {
    ObjectPolygonParams params{object.reference, 0, nullptr, kNoError};
    SendObjectMessage(object.reference, kMsgGetObjectPolygon, &params);
    if (!params.points) return {};
    const uint8_t* const bytes = Block<uint8_t>(AnyBlock(params.points));
    const size_t size = size_t(GetBlockSize(params.points));
    Outline outline;
    for (size_t at = 0; at + sizeof(PointList) <= size;) {
        const auto& list = *reinterpret_cast<const PointList*>(bytes + at);
        if (list.count < 1 || PointListSize(list.count) > size - at) break;
        std::ranges::move(params.kind == 1 ? LinesIn(list) : CurvesIn(list), std::back_inserter(outline));
        at += PointListSize(list.count);
    }
    DisposeBlock(params.points);
    return outline;
}

void FlattenCurve(const PathPoint* curve, double tolerance, int depth, std::vector<PathPoint>& points) {
    const double bend =
        std::max(DistanceToLine(curve[1], curve[0], curve[3]), DistanceToLine(curve[2], curve[0], curve[3]));
    if (depth == 0 || bend <= tolerance) {
        points.push_back(curve[3]);
        return;
    }
    const PathPoint a = Between(curve[0], curve[1], 0.5);
    const PathPoint b = Between(curve[1], curve[2], 0.5);
    const PathPoint c = Between(curve[2], curve[3], 0.5);
    const PathPoint ab = Between(a, b, 0.5), bc = Between(b, c, 0.5);
    const PathPoint middle = Between(ab, bc, 0.5);
    const PathPoint halves[2][4] = {{curve[0], a, ab, middle}, {middle, bc, c, curve[3]}};
    for (const auto& half : halves) FlattenCurve(half, tolerance, depth - 1, points);
}
} // namespace

Outline OutlineOf(const Object& object) {
    const FixedRect frame = LocalBounds(object);
    switch (PlainKind(object)) {
    case kObjKindLine: {
        const FixedRect& ends = object.header.localBounds;
        const PathPoint points[2] = {ToPathPoint({ends.top, ends.left}),
                                     ToPathPoint({ends.bottom, ends.right})};
        return {LinesThrough(points)};
    }
    case kObjKindText:
    case kObjKindRect:
    case kObjKindPicture:
    case kObjKindMetafile:
        return {RectCurve(frame)};
    case kObjKindRoundRect:
        return {RoundRectCurve(frame, object.values[0], object.values[1])};
    case kObjKindOval:
        return {OvalCurve(frame)};
    case kObjKindArc: {
        const double start = ToPoints(object.values[1]), sweep = ToPoints(object.values[0]);
        return {ArcCurve(OvalOfArc(frame, start, sweep), start, sweep)};
    }
    case kObjKindPolygon:
        if (const PointList* points = PointsIn(object)) return LinesIn(*points);
        return {};
    case kObjKindBezier:
        if (const PointList* points = PointsIn(object)) return CurvesIn(*points);
        return {};
    case kObjKindTool:
        return OwnerOutline(object);
    default:
        break;
    }
    Outline outline;
    if (object.members)
        for (const Object& member : *object.members) {
            Outline own = OutlineOf(member);
            if (member.extras && member.extras->matrix)
                own = Mapped(std::move(own), ToAffine(*member.extras->matrix));
            std::ranges::move(own, std::back_inserter(outline));
        }
    return outline;
}

Outline Mapped(Outline outline, const Affine& change) {
    for (Contour& contour : outline) std::ranges::transform(contour.points, contour.points.begin(), change);
    return outline;
}

std::vector<PathPoint> Flatten(const Contour& contour, double tolerance) {
    std::vector<PathPoint> points;
    if (!contour.points.empty()) points.push_back(contour.points.front());
    for (size_t i = 0; i + 3 < contour.points.size(); i += 4)
        FlattenCurve(&contour.points[i], std::max(tolerance, 1e-3), 12, points);
    return points;
}

bool IsWithin(PathPoint point, std::span<const Contour> contours) {
    bool isInside = false;
    for (const Contour& contour : contours) {
        const std::vector<PathPoint> points = Flatten(contour, 0.25);
        for (size_t i = 0; i < points.size(); ++i) {
            const PathPoint a = points[i], b = points[(i + 1) % points.size()];
            if ((a.y > point.y) != (b.y > point.y) &&
                point.x < a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x))
                isInside = !isInside;
        }
    }
    return isInside;
}

double LengthOf(const Outline& outline) {
    double length = 0;
    for (const Contour& contour : outline) {
        const auto points = Flatten(contour, 0.01);
        for (size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1], points[i]);
    }
    return length;
}

FixedRect PolygonBounds(const PointList& list) {
    if (list.count < 1) return {};
    FixedRect bounds{list.points[0].v, list.points[0].h, list.points[0].v, list.points[0].h};
    for (int32_t i = 1; i < list.count; ++i) {
        const ZVFixedPoint point = list.points[i];
        bounds = Union(bounds, {point.v, point.h, point.v, point.h});
    }
    return bounds;
}

FixedRect CurveBounds(const PointList& list) {
    const Outline outline = CurvesIn(list);
    if (outline.empty()) return PolygonBounds(list);
    Extent extent(outline.front().points.front());
    for (const Contour& contour : outline)
        for (size_t i = 0; i < contour.points.size(); i += 4) IncludeCurve(extent, &contour.points[i]);
    return extent.Rect();
}

Contour ArcCurve(const FixedRect& oval, double start, double sweep) {
    const double left = ToPoints(oval.left), right = ToPoints(oval.right);
    const double top = ToPoints(oval.top), bottom = ToPoints(oval.bottom);
    Contour contour;
    AddArc(contour, {(left + right) / 2, (top + bottom) / 2}, (right - left) / 2, (bottom - top) / 2, start,
           std::clamp(sweep, -360.0, 360.0));
    return contour;
}

Contour RectCurve(const FixedRect& frame) {
    const PathPoint corners[5] = {{ToPoints(frame.left), ToPoints(frame.top)},
                                  {ToPoints(frame.right), ToPoints(frame.top)},
                                  {ToPoints(frame.right), ToPoints(frame.bottom)},
                                  {ToPoints(frame.left), ToPoints(frame.bottom)},
                                  {ToPoints(frame.left), ToPoints(frame.top)}};
    return LinesThrough(corners);
}

Contour OvalCurve(const FixedRect& frame) {
    Contour contour = ArcCurve(frame, 0, 360);
    contour.points.back() = contour.points.front();
    contour.isClosed = true;
    return contour;
}

Contour RoundRectCurve(const FixedRect& frame, Fixed vertical, Fixed horizontal) {
    const double left = ToPoints(frame.left), right = ToPoints(frame.right);
    const double top = ToPoints(frame.top), bottom = ToPoints(frame.bottom);
    const double h = std::min(std::abs(ToPoints(horizontal)), (right - left) / 2);
    const double v = std::min(std::abs(ToPoints(vertical)), (bottom - top) / 2);
    if (h <= 0 || v <= 0) return RectCurve(frame);
    Contour contour;
    AddArc(contour, {right - h, top + v}, h, v, 0, 90);
    AddLine(contour, {right, bottom - v});
    AddArc(contour, {right - h, bottom - v}, h, v, 90, 90);
    AddLine(contour, {left + h, bottom});
    AddArc(contour, {left + h, bottom - v}, h, v, 180, 90);
    AddLine(contour, {left, top + v});
    AddArc(contour, {left + h, top + v}, h, v, 270, 90);
    AddLine(contour, contour.points.front());
    contour.isClosed = true;
    return contour;
}

// What an arc covers of the circle with the radius 1 around (0, 0): its ends, and where it passes an axis.
static Extent ArcExtent(double start, double sweep) {
    const auto at = [](double degrees) {
        const double angle = degrees * std::numbers::pi / 180;
        return PathPoint{std::sin(angle), -std::cos(angle)};
    };
    const double low = std::min(start, start + sweep), high = std::max(start, start + sweep);
    Extent extent(at(start));
    extent.Include(at(start + sweep));
    for (double axis = std::ceil(low / 90) * 90; axis <= high && axis <= low + 360; axis += 90)
        extent.Include(at(axis));
    return extent;
}

FixedRect ArcBounds(const FixedRect& oval, double start, double sweep) {
    const Extent extent = ArcExtent(start, sweep);
    const double centreH = (ToPoints(oval.left) + ToPoints(oval.right)) / 2;
    const double centreV = (ToPoints(oval.top) + ToPoints(oval.bottom)) / 2;
    const double radiusH = ToPoints(oval.right) - centreH, radiusV = ToPoints(oval.bottom) - centreV;
    return {ToFixed(centreV + radiusV * extent.top), ToFixed(centreH + radiusH * extent.left),
            ToFixed(centreV + radiusV * extent.bottom), ToFixed(centreH + radiusH * extent.right)};
}

FixedRect OvalOfArc(const FixedRect& bounds, double start, double sweep) {
    const Extent extent = ArcExtent(start, sweep);
    const auto solve = [](Fixed low, Fixed high, double from, double to, Fixed& ovalLow, Fixed& ovalHigh) {
        if (to - from < 1e-9) return; // a straight line says nothing about the oval in this direction
        const double radius = (ToPoints(high) - ToPoints(low)) / (to - from);
        const double centre = ToPoints(low) - radius * from;
        ovalLow = ToFixed(centre - radius);
        ovalHigh = ToFixed(centre + radius);
    };
    FixedRect oval = bounds;
    solve(bounds.left, bounds.right, extent.left, extent.right, oval.left, oval.right);
    solve(bounds.top, bounds.bottom, extent.top, extent.bottom, oval.top, oval.bottom);
    return oval;
}
