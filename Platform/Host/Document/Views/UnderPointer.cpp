// Finding what lies under the pointer.
#include "Core/API/ObjectMessages.h"
#include "Core/API/ObjectSelection.h"
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Views.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

namespace {
// A point of the page, and how far from a line it still hits that.
struct Spot {
    ZVFixedPoint point;
    Fixed reach;
};

double DistanceTo(const Outline& outline, PathPoint point) {
    double nearest = INFINITY;
    for (const Contour& contour : outline) {
        const std::vector<PathPoint> points = Flatten(contour, 0.25);
        for (size_t i = 1; i < points.size(); ++i)
            nearest = std::min(nearest, DistanceToLine(point, points[i - 1], points[i]));
    }
    return nearest;
}

bool IsNearBounds(const Object& object, const Spot& spot) {
    const FixedRect bounds = OuterBounds(object);
    return spot.point.v >= Subtract(bounds.top, spot.reach) &&
           spot.point.v <= Add(bounds.bottom, spot.reach) &&
           spot.point.h >= Subtract(bounds.left, spot.reach) && spot.point.h <= Add(bounds.right, spot.reach);
}

// A text may leave room for a click on what lies behind it. Whoever asks for the frames of texts means all of
// them.
std::optional<Outline> RoomOfText(const Object& object) {
    if (PlainKind(object) == kObjKindText && !(hostGlobals->flowBarFlags & kFindsTextFrames))
        for (ViewAddition* const addition : ViewAdditions())
            if (std::optional<Outline> room = addition->RoomOfLines(object.reference)) return room;
    return {};
}

// Texts, pictures and what a module draws without telling its outline are hit all over their frame.
bool HasOnlyFrame(const Object& object, const Outline& outline) {
    const int16_t kind = PlainKind(object);
    return kind == kObjKindText || kind == kObjKindPicture || kind == kObjKindMetafile ||
           (kind == kObjKindTool && outline.empty());
}

// A path has holes where its contours lie over each other. A module fills each of its own by itself, and open
// ones are mere lines.
bool IsInFilledArea(const Object& object, const Outline& outline, PathPoint point) {
    if (!IsAttributeVisible(object.header.fill)) return false;
    if (PlainKind(object) != kObjKindTool) return IsWithin(point, outline);
    return std::ranges::any_of(outline, [&](const Contour& contour) {
        return contour.isClosed && IsWithin(point, {&contour, 1});
    });
}

bool IsShapeHit(const Object& object, const Spot& spot) {
    Outline outline = OutlineOf(object);
    const bool isFrame = HasOnlyFrame(object, outline);
    if (outline.empty()) outline = {RectCurve(LocalBounds(object))};
    if (std::optional<Outline> room = RoomOfText(object)) outline = std::move(*room);
    if (const auto matrix = PlacedMatrix(object)) outline = Mapped(std::move(outline), ToAffine(*matrix));
    const PathPoint point = ToPathPoint(spot.point);
    if (isFrame ? IsWithin(point, outline) : IsInFilledArea(object, outline, point)) return true;
    Fixed width = 0, height = 0;
    GetObjectPenSize(object.reference, &width, &height);
    return DistanceTo(outline, point) <= ToPoints(spot.reach) + ToPoints(std::max(width, height)) / 2;
}

// What a clip hides leaves a click to what lies behind it.
bool IsClippedAway(const Object& object, const Spot& spot) {
    const Object* const clip = FindObject(GetClipPathObject(object.reference));
    Outline outline = clip ? OutlineOf(*clip) : Outline();
    if (outline.empty()) return false;
    if (const auto matrix = PlacedClipMatrix(object)) outline = Mapped(std::move(outline), ToAffine(*matrix));
    const PathPoint point = ToPathPoint(spot.point);
    return !IsWithin(point, outline) && DistanceTo(outline, point) > ToPoints(spot.reach);
}

bool IsHit(const Object& object, const Spot& spot) {
    if (!IsDrawn(object) || (object.header.flags & kObjectNotSelectable) || !IsNearBounds(object, spot) ||
        IsClippedAway(object, spot))
        return false;
    if (PlainKind(object) == kObjKindGroup)
        return std::any_of(object.members->begin(), object.members->end(),
                           [&](const Object& member) { return IsHit(member, spot); });
    if (PlainKind(object) == kObjKindTool) {
        HitTestObjectParams params{spot.point, object.reference, false, false};
        SendObjectMessage(object.reference, kMsgHitTestObject, &params);
        if (params.wasAnswered) return params.isHit;
    }
    return IsShapeHit(object, spot);
}

Spot SpotAt(ShortPoint viewPoint) {
    constexpr int32_t kReach = 3; // pixels
    return {ViewToDocumentPoint(viewPoint), PixelsToDocumentWidth(kReach)};
}

const Object* TopmostAt(const ObjectOrder& objects, const Spot& spot) {
    const Object* hit = nullptr;
    for (const Object& object : objects)
        if (IsHit(object, spot)) hit = &object;
    return hit;
}
} // namespace

// A group is hit as a whole, unless a text frame is asked for.
ObjectRef FindObjectAtPoint(ShortPoint viewPoint) {
    const Document* document = CurrentDocument();
    if (!document) return kNoObject;
    const Spot spot = SpotAt(viewPoint);
    const bool findsFrames = hostGlobals->flowBarFlags & kFindsTextFrames;
    const auto& layers = document->currentPage->layers;
    for (auto shown = layers.rbegin(); shown != layers.rend(); ++shown) {
        if (!shown->isVisible) continue;
        const Object* hit = TopmostAt(shown->layer->objects, spot);
        while (findsFrames && hit && PlainKind(*hit) == kObjKindGroup) hit = TopmostAt(*hit->members, spot);
        if (hit) return hit->reference;
    }
    return kNoObject;
}

// From the lowest up, with the members of groups in their place.
static void ListHits(const ObjectOrder& objects, const Spot& spot, std::vector<const Object*>& hits) {
    for (const Object& object : objects) {
        if (!IsHit(object, spot)) continue;
        if (PlainKind(object) == kObjKindGroup)
            ListHits(*object.members, spot, hits);
        else
            hits.push_back(&object);
    }
}

static bool IsPictureClearAt(const Object& object, const PaintContents& contents, ZVFixedPoint place) {
    const std::optional<Matrix> matrix = PlacedMatrix(object);
    const std::optional<Affine> toFrame = Inverse(matrix ? ToAffine(*matrix) : Affine{});
    const FixedRect frame = LocalBounds(object);
    if (!toFrame || frame.right <= frame.left || frame.bottom <= frame.top) return false;
    const PathPoint point = (*toFrame)(ToPathPoint(place));
    const auto pixel = [](double at, Fixed from, Fixed to, int32_t count) {
        return std::clamp(int32_t((at - ToPoints(from)) / (ToPoints(to) - ToPoints(from)) * count), 0,
                          count - 1);
    };
    const auto isClear = [&](const Channel* opacity) {
        return opacity && opacity->PixelAt(pixel(point.y, frame.top, frame.bottom, opacity->Height()),
                                           pixel(point.x, frame.left, frame.right, opacity->Width())) == 0;
    };
    return isClear(MaskChannelOf(contents.image)) ||
           (contents.mask && isClear(FindChannel(contents.mask->channels[0].channel)));
}

ObjectRef FindPictureAtPoint(ShortPoint viewPoint) {
    const ObjectRef top = FindObjectAtPoint(viewPoint);
    const Object* const object = FindObject(top);
    if (!object || PlainKind(*object) != kObjKindGroup) return top;
    const Spot spot = SpotAt(viewPoint);
    std::vector<const Object*> hits;
    ListHits(*object->members, spot, hits);
    for (auto hit = hits.rbegin(); hit != hits.rend(); ++hit) {
        const PaintContents* const contents = PaintContentsOf((*hit)->reference);
        if (!contents || !contents->image) break;
        if (!IsPictureClearAt(**hit, *contents, spot.point)) return (*hit)->reference;
    }
    return hits.empty() ? top : hits.back()->reference;
}

static bool HitTestObjectAt(ShortPoint viewPoint, ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && IsHit(*object, SpotAt(viewPoint));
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
        if (ViewPointsNear(DocumentToViewPoint(MapPoint(toPage, point)), viewPoint)) return handle;
    return -1;
}

void BuildUnderPointer(ObjectSelectionProcs& procs) {
    procs.FindObjectAtPoint = FindObjectAtPoint;
    procs.HitTestObjectAt = HitTestObjectAt;
    procs.HitTestObjectHandles = HitTestObjectHandles;
}
