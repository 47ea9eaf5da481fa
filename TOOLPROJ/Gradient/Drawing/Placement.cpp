#include "TOOLPROJ/Gradient/Drawing/Placement.h"

namespace {

// From the corner that lies furthest against the direction to the perpendicular through the opposite one.
GradientPoints AxisFromCorner(Point direction, const Box& bounds) {
    const Point last = bounds.bottomRight - Point{1, 1};
    if (direction.x == 0) {
        const Point bottom{bounds.topLeft.x, last.y};
        return direction.y > 0 ? GradientPoints{bounds.topLeft, bottom}
                               : GradientPoints{bottom, bounds.topLeft};
    }
    if (direction.y == 0) {
        const Point right{last.x, bounds.topLeft.y};
        return direction.x > 0 ? GradientPoints{bounds.topLeft, right}
                               : GradientPoints{right, bounds.topLeft};
    }
    const Point start = bounds.At({direction.x > 0 ? 0.0 : 1.0, direction.y > 0 ? 0.0 : 1.0});
    const GradientPoints axis = SpanningAxis(direction, bounds);
    return {start, start + (axis.second - axis.first)};
}

} // namespace

GradientPoints SpanningAxis(Point direction, const Box& bounds) {
    const Point step = direction == Point{} ? Point{0, -1} : direction * (1 / Length(direction));
    const Point half = step * (Dot({std::abs(step.x), std::abs(step.y)}, bounds.Size()) / 2);
    return {bounds.Centre() - half, bounds.Centre() + half};
}

GradientPoints PlacePoints(const Gradient& gradient, const Box& bounds) {
    const Point first = FromFixed(gradient->first), second = FromFixed(gradient->second);
    if (gradient->kind == kGradientDirectional && !gradient.Has(kGradientRelativePoints))
        return AxisFromCorner(second - Point{0.5, 0.5}, bounds);
    const Box frame = IsSweepKind(gradient->kind) ? bounds.Square() : bounds;
    return {frame.At(first), frame.At(second)};
}

Box FillBoundsOf(ObjectRef object) {
    FixedRect bounds{};
    host->GetObjectFillBounds(object, &bounds);
    return FromFixed(bounds);
}

Box BoundsFromGeometry(const BoxGeometry& geometry, const Box& objectBounds) {
    const Point size = FromFixed(geometry.objectExtent);
    if (size.x <= 0 || size.y <= 0) return objectBounds;
    const Box measured{{}, size};
    const Point offset = FromFixed(geometry.offset);
    return Box::Around(objectBounds.At(measured.FractionOf(offset)),
                       objectBounds.At(measured.FractionOf(offset + FromFixed(geometry.boxExtent))));
}

BoxGeometry GeometryOfBounds(const Box& fillBounds, const Box& objectBounds) {
    const ZVFixedPoint offset = ToFixed(fillBounds.topLeft - objectBounds.topLeft);
    const ZVFixedPoint extent = ToFixed(fillBounds.Size());
    return {offset, ToFixed(objectBounds.Size()), extent, offset, extent};
}

Box PaintBoundsOf(ObjectRef object, bool isPen) {
    BoxGeometry geometry{};
    (isPen ? host->GetPenBoxGeometry : host->GetFillBoxGeometry)(object, &geometry);
    return BoundsFromGeometry(geometry, FillBoundsOf(object));
}

ZVFixedPoint PointToBoundsPercent(Point point, const Box& bounds) {
    return ToFixed(bounds.FractionOf(point) * 100);
}

Point PointAtPercent(ZVFixedPoint percent, const Box& bounds) {
    return bounds.At(FromFixed(percent) * 0.01);
}

void FitGradientToObject(Gradient& gradient, ObjectRef object) {
    if (!IsSweepKind(gradient->kind)) return;
    const Box bounds = FillBoundsOf(object);
    for (ZVFixedPoint* point : {&gradient->first, &gradient->second})
        *point = ToFixed(bounds.Square().FractionOf(bounds.At(FromFixed(*point))));
}

Fixed MapGradientGeometry(const FixedRect* oldBounds, const BoxGeometry* geometry, const FixedRect* newBounds,
                          BoxGeometry* result) {
    const Box before = FromFixed(*oldBounds), after = FromFixed(*newBounds);
    const Box measured{{}, FromFixed(geometry->objectExtent)};
    const auto place = [&](ZVFixedPoint offset, Point origin) {
        return ToFixed(before.At(measured.FractionOf(FromFixed(offset))) - origin);
    };
    *result = {place(geometry->offset, after.topLeft), ToFixed(after.Size()),
               place(geometry->boxExtent, before.topLeft), place(geometry->secondOffset, after.topLeft),
               place(geometry->secondExtent, before.topLeft)};
    return result->secondExtent.v;
}
