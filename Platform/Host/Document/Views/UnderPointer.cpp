// Finding what lies under the pointer.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/Procs.h"

#include <algorithm>
#include <cmath>

namespace {
bool IsWithin(PathPoint point, const Outline& outline) {
    bool isInside = false;
    for (const Contour& contour : outline) {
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

double DistanceTo(const Outline& outline, PathPoint point) {
    double nearest = INFINITY;
    for (const Contour& contour : outline) {
        const std::vector<PathPoint> points = Flatten(contour, 0.25);
        for (size_t i = 1; i < points.size(); ++i)
            nearest = std::min(nearest, DistanceToLine(point, points[i - 1], points[i]));
    }
    return nearest;
}

bool IsHit(const Object& object, ZVFixedPoint point, Fixed reach) {
    if (!IsDrawn(object) || (object.header.flags & kObjectNotSelectable)) return false;
    const FixedRect bounds = DrawnBounds(object);
    if (point.v < Subtract(bounds.top, reach) || point.v > Add(bounds.bottom, reach) ||
        point.h < Subtract(bounds.left, reach) || point.h > Add(bounds.right, reach))
        return false;
    if (object.members)
        return std::any_of(object.members->begin(), object.members->end(),
                           [&](const Object& member) { return IsHit(member, point, reach); });
    if (PlainKind(object) == kObjKindTool) {
        HitTestObjectParams params{point, object.reference, false, false};
        host->SendObjectMessage(object.reference, kMsgHitTestObject, &params);
        if (params.wasAnswered) return params.isHit;
    }
    if (PlainKind(object) == kObjKindText) return true;

    // What a module owns is hit all over its bounds, unless it is a mere line.
    Outline outline = OutlineOf(object);
    const bool isOwned = PlainKind(object) == kObjKindTool;
    if (isOwned && (outline.size() != 1 || outline[0].isClosed)) return true;
    if (const auto matrix = PlacedMatrix(object))
        for (Contour& contour : outline)
            std::ranges::transform(contour.points, contour.points.begin(), ToAffine(*matrix));
    if (!isOwned && host->IsAttributeVisible(object.header.fill) && IsWithin(ToPathPoint(point), outline))
        return true;
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(object.reference, &width, &height);
    return DistanceTo(outline, ToPathPoint(point)) <= ToPoints(reach) + ToPoints(std::max(width, height)) / 2;
}

constexpr int32_t kReach = 3; // pixels

ObjectRef FindObjectAtPoint(ShortPoint viewPoint) {
    const Document* document = CurrentDocument();
    if (!document) return kNoObject;
    const ZVFixedPoint point = host->ViewToDocumentPoint(viewPoint);
    const Fixed reach = host->PixelsToDocumentWidth(kReach);
    const auto& layers = document->currentPage->layers;
    for (auto shown = layers.rbegin(); shown != layers.rend(); ++shown) {
        if (!shown->isVisible) continue;
        ObjectRef hit = kNoObject;
        for (const Object& object : shown->layer->objects)
            if (IsHit(object, point, reach)) hit = object.reference;
        if (hit != kNoObject) return hit;
    }
    return kNoObject;
}

bool HitTestObjectAt(ShortPoint viewPoint, ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object &&
           IsHit(*object, host->ViewToDocumentPoint(viewPoint), host->PixelsToDocumentWidth(kReach));
}

int16_t HitTestObjectHandles(ObjectRef reference, ShortPoint viewPoint) {
    const Object* object = FindObject(reference);
    if (!object) return -1;
    const FixedRect frame = LocalBounds(*object);
    const std::optional<Matrix> matrix = PlacedMatrix(*object);
    const Affine toPage = matrix ? ToAffine(*matrix) : Affine{};
    const Fixed middleV = Fixed((int64_t(frame.top) + frame.bottom) / 2);
    const Fixed middleH = Fixed((int64_t(frame.left) + frame.right) / 2);
    const struct {
        int16_t handle;
        ZVFixedPoint point;
    } handles[] = {{kHandleTopLeft, {frame.top, frame.left}},
                   {kHandleTopRight, {frame.top, frame.right}},
                   {kHandleBottomRight, {frame.bottom, frame.right}},
                   {kHandleBottomLeft, {frame.bottom, frame.left}},
                   {kHandleTop, {frame.top, middleH}},
                   {kHandleRight, {middleV, frame.right}},
                   {kHandleBottom, {frame.bottom, middleH}},
                   {kHandleLeft, {middleV, frame.left}}};
    for (const auto& [handle, point] : handles)
        if (host->ViewPointsNear(host->DocumentToViewPoint(MapPoint(toPage, point)), viewPoint))
            return handle;
    return -1;
}
} // namespace

void BuildUnderPointer(ObjectSelectionProcs& procs) {
    procs.FindObjectAtPoint = FindObjectAtPoint;
    procs.HitTestObjectAt = HitTestObjectAt;
    procs.HitTestObjectHandles = HitTestObjectHandles;
}
