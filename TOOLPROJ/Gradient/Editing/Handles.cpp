#include "TOOLPROJ/Gradient/Editing/Handles.h"

#include "TOOLPROJ/Gradient/Drawing/Placement.h"

#include <bit>

namespace {

constexpr double kTurn = 2 * kPi;
constexpr double kHitMargin = 8; // beyond the guide circle

bool IsReversed(uint32_t flags) {
    return flags & kGradientFullSweep && flags & kGradientReverseSweep;
}

// How far a spiral moves outwards in a radian.
double SpiralPitch(const HandleLayout& layout) {
    const double pitch = std::max(layout.bounds.Square().Size().x, 1.0) / kTurn;
    return layout.flags & kGradientFullSweep ? pitch / 2 : pitch;
}

Point OnSpiral(const HandleLayout& layout, double position, double radius) {
    const double start = AngleOf(layout.second - layout.first);
    const double onwards = position * kTurn + radius / SpiralPitch(layout);
    return layout.first +
           Direction(IsReversed(layout.flags) ? start - kPi / 2 - onwards : start + onwards) * radius;
}

Point PlaceStop(const HandleLayout& layout, double position) {
    if (layout.kind == kGradientDirectional) return Between(layout.first, layout.second, position);
    if (layout.kind == kGradientSpiral) return layout.SpiralEnd(position);
    if (layout.kind != kGradientRadial) return layout.OnStopLine(position);
    const double onceRound = IsReversed(layout.flags) ? -kTurn : kTurn;
    const double turn = position * (layout.flags & kGradientFullSweep ? onceRound : -kPi);
    return layout.first + Direction(AngleOf(layout.second - layout.first) + turn) * layout.GuideRadius();
}

double SweepPosition(Point start, Point towards, uint32_t flags) {
    const double angle = std::atan2(start.x * towards.y - start.y * towards.x, Dot(start, towards));
    if (!(flags & kGradientFullSweep)) return std::abs(angle) / kPi;
    return (angle < 0 ? angle + kTurn : angle) / kTurn;
}

// The side towards which the point lies furthest is that of its sector between the diagonals.
double RingPosition(const HandleLayout& layout, Point point) {
    const Box inner = Box::Around(layout.first, layout.second);
    const Point before = Box{inner.topLeft, layout.bounds.topLeft}.FractionOf(point);
    const Point behind = Box{inner.bottomRight, layout.bounds.bottomRight}.FractionOf(point);
    const auto beyond = [](bool isBeyond, double part) { return isBeyond ? part : 0; };
    return std::max({beyond(point.x < inner.topLeft.x, before.x), beyond(point.y < inner.topLeft.y, before.y),
                     beyond(point.x > inner.bottomRight.x, behind.x),
                     beyond(point.y > inner.bottomRight.y, behind.y)});
}

} // namespace

Contour HandleLayout::SpiralArm(double position) const {
    const double step = SpiralPitch(*this) * 3 * kTurn / (2 * GuideRadius() * scale);
    Contour arm;
    for (int32_t i = 0; i * step < GuideRadius(); ++i) arm.push_back(OnSpiral(*this, position, i * step));
    arm.push_back(SpiralEnd(position));
    return arm;
}

Point HandleLayout::SpiralEnd(double position) const {
    return OnSpiral(*this, position, GuideRadius());
}

HandleLayout ComputeGradientPoints(const GradientDescription& description, const Box& bounds, double scale) {
    HandleLayout layout{description.kind,
                        description.flags,
                        scale,
                        description.kind == kGradientElliptical ? bounds.Scaled(std::numbers::sqrt2) : bounds,
                        PointAtPercent(description.firstPercent, bounds),
                        PointAtPercent(description.secondPercent, bounds),
                        {}};
    if (IsSweepKind(layout.kind))
        layout.second =
            layout.first + Direction(AngleOf(layout.second - layout.first)) * layout.GuideRadius();
    for (int32_t i = 0; i < description.stopCount && layout.kind != kGradientShape; ++i)
        layout.stops.push_back(PlaceStop(layout, description.positions[i]));
    return layout;
}

bool IsInHitRegion(const HandleLayout& layout, Point point) {
    const double distance = Length(point - layout.first), radius = std::floor(layout.GuideRadius());
    const Box between = Box::Around(layout.first, layout.second);
    switch (layout.kind) {
    case kGradientRadial:
        return distance <= radius + kHitMargin - double(std::bit_width(uint32_t(layout.scale)));
    case kGradientSpiral:
        return std::abs(distance - radius) <= std::min(kHitMargin / layout.scale, kHitMargin);
    case kGradientDirectional:
        return between.Grown(layout.HalfSize()).Contains(point);
    default:
        return IsRingKind(layout.kind) && layout.bounds.Contains(point) && !between.Contains(point);
    }
}

GradientHandle HitTestGradientHandles(const HandleLayout& layout, Point point, bool isPressing) {
    const auto isAt = [&](Point handle) { return layout.SquareAt(handle).Contains(point); };
    if (layout.kind == kGradientNone) return kHandleNone;
    if (isAt(layout.first)) return kHandleFirstPoint;
    if (isAt(layout.second)) return kHandleSecondPoint;
    if (const auto stop = std::ranges::find_if(layout.stops, isAt); stop != layout.stops.end())
        return kHandleFirstStop + int32_t(stop - layout.stops.begin());
    return layout.kind == kGradientSpiral && !isPressing && isAt(layout.SpiralEnd()) ? kHandleSecondPoint
                                                                                     : kHandleNone;
}

GradientHandle HitTestGradientEnds(const HandleLayout& layout, Point point) {
    const auto isAt = [&](Point handle) { return layout.SquareAt(handle).Contains(point); };
    const GradientHandle handle = HitTestGradientHandles(layout, point, false);
    if (layout.kind == kGradientRadial && isAt(layout.MirrorPoint())) return kHandleFirstPoint;
    if (layout.kind == kGradientSpiral && isAt(layout.second)) return kHandleNone;
    if (!IsRingKind(layout.kind) || handle == kHandleFirstStop) return handle;
    if (isAt(layout.OnStopLine(0))) return kHandleFirstPoint;
    if (isAt(layout.OnStopLine(1))) return kHandleSecondPoint;
    return handle == kHandleNone && Box::Around(layout.first, layout.second).Contains(point)
               ? kHandleFirstPoint
               : handle;
}

float GradientPositionAt(const HandleLayout& layout, Point point) {
    if (!IsInHitRegion(layout, point)) return kNoPosition;
    const Point offset = point - layout.first, axis = layout.second - layout.first;
    if (layout.kind == kGradientDirectional) return float(Ratio(Length(offset), Length(axis)));
    if (!IsSweepKind(layout.kind)) return float(RingPosition(layout, point));
    const Point start = layout.kind == kGradientSpiral ? layout.SpiralEnd() - layout.first : axis;
    const double position = SweepPosition(start, offset, layout.flags);
    return float(IsReversed(layout.flags) ? 1 - position : position);
}
