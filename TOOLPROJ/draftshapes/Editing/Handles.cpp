#include "TOOLPROJ/draftshapes/Editing/Handles.h"

#include "TOOLPROJ/draftshapes/Editing/Callouts.h"
#include "TOOLPROJ/draftshapes/Shapes/Generators.h"
#include "TOOLPROJ/draftshapes/Shapes/Objects.h"

#include <array>

namespace draftshapes {

namespace {

// The entry of a corner of the first arm; the first corner stands there twice, the others four times.
constexpr size_t EntryOfCorner(size_t corner) {
    return corner == 0 ? 1 : kSegment * corner - 1;
}

bool HasArms(const TechShapeRecord& shape) {
    const std::vector<Contour> contours = shape.Contours();
    return !contours.empty() && contours[0].count == kArmPoints * ArmDirections(shape.source).size();
}

ControlHandle HandleAt(HandleKind kind, size_t entry, const TechShapeRecord& shape, const FixedRect& frame) {
    return {kind, entry, PointIn(shape.entries[entry], frame), TopLeft(frame), BottomRight(frame)};
}

ControlHandle ArrowHandle(HandleKind kind, const TechShapeRecord& shape, const FixedRect& frame) {
    ControlHandle handle =
        HandleAt(kind, EntryOfCorner(kind == kShaftHandle ? 0 : size_t(kind)), shape, frame);
    const Direction direction = ArmDirections(shape.source).front();
    const auto along = IsVertical(direction) ? &ZVFixedPoint::v : &ZVFixedPoint::h;
    const auto across = IsVertical(direction) ? &ZVFixedPoint::h : &ZVFixedPoint::v;
    if (kind != kNeckHandle) {
        const auto fixed = kind == kHeadHandle ? across : along;
        handle.minPoint.*fixed = handle.maxPoint.*fixed = handle.handlePoint.*fixed;
    }
    if (kind != kHeadHandle) // it stays on its side of the axis
        (direction == kDown || direction == kLeft ? handle.minPoint : handle.maxPoint).*across =
            PointIn({0.5, 0.5}, frame).*across;
    return handle;
}

std::optional<ControlHandle> CalloutHandle(HandleKind kind, const TechShapeRecord& shape,
                                           const FixedRect& frame) {
    std::vector<Contour> contours = kind == kBubbleHandle ? BubblesOf(shape) : shape.Contours();
    if (contours.empty()) return {};
    const Contour& contour = kind == kBubbleHandle ? contours.back() : contours.front();
    if (contour.count < kSegment) return {};
    ControlHandle handle = HandleAt(kind, contour.first + contour.count - 1, shape, frame);
    handle.minPoint = {INT32_MIN, INT32_MIN};
    handle.maxPoint = {INT32_MAX, INT32_MAX};
    return handle;
}

// The seven corners of an arm, after one of them has moved.
void ReshapeArm(std::span<DoublePoint, 7> p, HandleKind kind, Direction direction, DoublePoint way) {
    const auto along = IsVertical(direction) ? &DoublePoint::v : &DoublePoint::h;
    const auto across = IsVertical(direction) ? &DoublePoint::h : &DoublePoint::v;
    DoublePoint& moved = p[kind == kShaftHandle ? 0 : size_t(kind)];
    moved = {moved.v + way.v, moved.h + way.h};
    if (kind != kShaftHandle) p[1].*along = p[2].*along = p[4].*along = p[5].*along = moved.*along;
    if (kind == kHeadHandle) return;
    p[0].*across = p[1].*across = moved.*across;
    p[5].*across -= way.*across;
    p[6].*across -= way.*across;
}

// What is outwards and sideways for one arm is so for the next.
DoublePoint CarryOver(DoublePoint way, Direction from, Direction to) {
    const auto pointsOn = [](Direction direction) { return direction == kDown || direction == kRight; };
    const auto beginsFar = [](Direction direction) { return direction == kDown || direction == kLeft; };
    if (pointsOn(from) != pointsOn(to)) (IsVertical(from) ? way.v : way.h) *= -1;
    if (beginsFar(from) != beginsFar(to)) (IsVertical(from) ? way.h : way.v) *= -1;
    return IsVertical(from) == IsVertical(to) ? way : DoublePoint{way.h, way.v};
}

void ReshapeArrow(TechShapeRecord& shape, HandleKind kind, DoublePoint way) {
    const std::span<DoublePoint> points = shape.PointsOf(shape.Contours().front());
    std::vector<DoublePoint> corners;
    for (size_t i = 0; i < points.size(); i += kSegment) corners.push_back(points[i]);
    const std::vector<Direction> directions = ArmDirections(shape.source);
    for (size_t arm = 0; arm < directions.size(); ++arm) {
        if (arm > 0) way = CarryOver(way, directions[arm - 1], directions[arm]);
        ReshapeArm(std::span(corners).subspan(7 * arm).first<7>(), kind, directions[arm], way);
    }
    for (size_t i = 0; i < points.size(); ++i) points[i] = corners[(i + 2) / kSegment % corners.size()];
}

// Where the frame has no extent, the fraction stays.
DoublePoint FractionOf(DoublePoint units, const FixedRect& frame, DoublePoint before) {
    const ZVFixedPoint size = SizeOf(frame);
    return {size.v ? (units.v - frame.top) / size.v : before.v,
            size.h ? (units.h - frame.left) / size.h : before.h};
}

} // namespace

ZVFixedPoint ControlHandle::Clamped(ZVFixedPoint point) const {
    return {std::min(std::max(point.v, minPoint.v), maxPoint.v),
            std::min(std::max(point.h, minPoint.h), maxPoint.h)};
}

std::vector<ControlHandle> HandlesOf(const TechShapeRecord& shape, const FixedRect& frame) {
    std::vector<ControlHandle> handles;
    for (const int32_t kind : shape.source.Values(kChunkHandles)) {
        if (kind >= kNeckHandle && kind <= kShaftHandle && HasArms(shape))
            handles.push_back(ArrowHandle(HandleKind(kind), shape, frame));
        if (kind != kBubbleHandle && kind != kPointerHandle) continue;
        if (const auto handle = CalloutHandle(HandleKind(kind), shape, frame)) handles.push_back(*handle);
    }
    const std::vector<Contour> contours = shape.Contours();
    for (const int32_t entry : shape.source.Values(kChunkFreeHandles)) {
        const auto holds = [&](const Contour& contour) {
            return size_t(entry) - contour.first < contour.count;
        };
        if (std::ranges::any_of(contours, holds))
            handles.push_back(HandleAt(kFreeHandle, size_t(entry), shape, frame));
    }
    return handles;
}

void MoveHandle(TechShapeRecord& shape, const FixedRect& frame, const ControlHandle& handle,
                ZVFixedPoint to) {
    const DoublePoint before = shape.entries[handle.entryIndex];
    const DoublePoint after = FractionOf({double(to.v), double(to.h)}, frame, before);
    if (handle.handleKind == kFreeHandle)
        shape.entries[handle.entryIndex] = after;
    else if (handle.handleKind == kBubbleHandle)
        MoveBubbles(shape, after);
    else if (handle.handleKind == kPointerHandle)
        MovePointer(shape, frame, after);
    else
        ReshapeArrow(shape, handle.handleKind, {after.v - before.v, after.h - before.h});
}

FixedRect FitFrameToShape(TechShapeRecord& shape, const FixedRect& frame) {
    std::vector<ZVFixedPoint> all;
    for (const Contour& contour : shape.Contours())
        if (contour.count >= kSegment)
            std::ranges::copy(shape.PointsIn(contour, frame), std::back_inserter(all));
    const FixedRect bounds = all.empty() ? frame : BoundsOfPoints(all);
    const ZVFixedPoint size = SizeOf(frame);
    for (const Contour& contour : shape.Contours())
        for (DoublePoint& point : shape.PointsOf(contour))
            point = FractionOf({frame.top + size.v * point.v, frame.left + size.h * point.h}, bounds, point);
    return bounds;
}

} // namespace draftshapes
