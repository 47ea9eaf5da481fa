// The geometry of objects: frames, matrices, and what comes out on the page.
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Table.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Drags.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

namespace {
constexpr FixedRect kNowhere{std::numeric_limits<Fixed>::max(), std::numeric_limits<Fixed>::max(),
                             std::numeric_limits<Fixed>::min(), std::numeric_limits<Fixed>::min()};

Affine OwnMatrix(const Object& object) {
    return object.extras && object.extras->matrix ? ToAffine(*object.extras->matrix) : Affine{};
}

FixedRect BoundsOfMembers(const Object& group) {
    FixedRect bounds = kNowhere;
    for (const Object& member : *group.members) {
        const FixedRect own = LocalBounds(member);
        bounds =
            Union(bounds, member.extras && member.extras->matrix ? MapRect(OwnMatrix(member), own) : own);
    }
    return bounds;
}

// The points in an object's data, which move with it.
std::span<ZVFixedPoint> PointsOf(Object& object) {
    if (PlainKind(object) == kObjKindLine && object.dataSize >= int32_t(sizeof(LineData)))
        return {static_cast<ZVFixedPoint*>(static_cast<void*>(object.data)), 2};
    const PointList* list = PointsIn(object);
    return list ? std::span{const_cast<ZVFixedPoint*>(list->points), size_t(list->count)}
                : std::span<ZVFixedPoint>{};
}

bool FitsMatrix(const Affine& affine) {
    constexpr double kFarthest = 32767;
    return std::abs(affine.h) <= kFarthest && std::abs(affine.v) <= kFarthest;
}

void MoveGeometry(Object& object, const Affine& affine, Fixed horizontal, Fixed vertical);

bool CanMove(const FixedRect& frame, Fixed horizontal, Fixed vertical) {
    const auto canAdd = [](Fixed place, Fixed step) { return Subtract(Add(place, step), step) == place; };
    return canAdd(frame.left, horizontal) && canAdd(frame.right, horizontal) && canAdd(frame.top, vertical) &&
           canAdd(frame.bottom, vertical);
}

// What lies far from the page's corner and is turned needs shifts that a matrix can't hold. Its frame goes
// half the way to the corner then, so that those of the matrix and of its inverse are short.
void StoreMatrix(Object& object, const Affine& affine) {
    std::optional<Matrix>& matrix = ExtrasOf(object).matrix;
    matrix = ToMatrix(affine);
    const auto back = Inverse(affine);
    if (!back || (FitsMatrix(affine) && FitsMatrix(*back))) return;
    const FixedRect frame = LocalBounds(object);
    const PathPoint centre{ToPoints(frame.left / 2 + frame.right / 2),
                           ToPoints(frame.top / 2 + frame.bottom / 2)};
    const Affine turnBack{back->hh, back->hv, back->vh, back->vv, 0, 0};
    const PathPoint unturned = turnBack(affine(centre));
    const Fixed horizontal = ToFixed(unturned.x / 2 - centre.x),
                vertical = ToFixed(unturned.y / 2 - centre.y);
    if (!CanMove(frame, horizontal, vertical))
        return; // much smaller than it was: only its inverse is cut off
    const Affine move = Translation(ToPoints(horizontal), ToPoints(vertical));
    matrix.reset();
    MoveGeometry(object, move, horizontal, vertical);
    matrix = ToMatrix(Compose(affine, *Inverse(move)));
}

// Whether a matrix resizes the object instead of a new frame, in which its letters would keep their size.
bool ScalesLetters(const Object& object) {
    return hostGlobals->resizeMode == kScalesContents && PlainKind(object) == kObjKindText;
}

void MoveGeometry(Object& object, const Affine& affine, Fixed horizontal, Fixed vertical) {
    FixedRect& frame = object.header.localBounds;
    const bool isMove = affine.hh == 1 && affine.vv == 1 && affine.hv == 0 && affine.vh == 0;
    if (!isMove && ScalesLetters(object) && Inverse(affine))
        return StoreMatrix(object, Compose(affine, OwnMatrix(object)));
    if (isMove && object.extras && object.extras->matrix && !CanMove(frame, horizontal, vertical)) {
        StoreMatrix(object, Compose(affine, OwnMatrix(object)));
        return;
    }
    const auto map = [&](ZVFixedPoint point) {
        return isMove ? ZVFixedPoint{Add(point.v, vertical), Add(point.h, horizontal)}
                      : MapPoint(affine, point);
    };
    const ZVFixedPoint start = map({frame.top, frame.left});
    const ZVFixedPoint end = map({frame.bottom, frame.right});
    frame = {start.v, start.h, end.v, end.h};
    for (ZVFixedPoint& point : PointsOf(object)) point = map(point);
    if (object.members)
        for (Object& member : *object.members) MoveGeometry(member, affine, horizontal, vertical);
    if (!object.extras) return;
    for (const auto part : kObjectParts)
        if (Object* own = FindObject((*object.extras).*part))
            MoveGeometry(*own, affine, horizontal, vertical);
    // A transformation about a point of the object goes with it.
    if (const auto& matrix = object.extras->matrix)
        if (const auto back = Inverse(affine))
            StoreMatrix(object, Compose(affine, Compose(ToAffine(*matrix), *back)));
}
} // namespace

int16_t PlainKind(const Object& object) {
    const int16_t kind = object.header.kind;
    return kind > kObjKindHidden ? int16_t(kind - kObjKindHidden) : kind;
}

const PointList* PointsIn(const Object& object) {
    const int16_t kind = PlainKind(object);
    if (kind != kObjKindPolygon && kind != kObjKindBezier) return nullptr;
    if (object.dataSize < int32_t(sizeof(PointList))) return nullptr;
    const auto* list = static_cast<const PointList*>(static_cast<void*>(object.data));
    const bool isWhole = list->count >= 0 && PointListSize(list->count) <= size_t(object.dataSize);
    return isWhole ? list : nullptr;
}

FixedRect LocalBounds(const Object& object) {
    if (object.boundsAreStale && object.members && object.members->Count() > 0) {
        const_cast<Object&>(object).header.localBounds = BoundsOfMembers(object);
    }
    object.boundsAreStale = false;
    return PlainKind(object) == kObjKindLine ? Ordered(object.header.localBounds) : object.header.localBounds;
}

std::optional<Matrix> PlacedMatrix(const Object& object) {
    Affine affine;
    bool isTransformed = false;
    for (const Object* around = &object; around; around = around->group)
        if (around->extras && around->extras->matrix) {
            affine = Compose(OwnMatrix(*around), affine);
            isTransformed = true;
        }
    return isTransformed ? std::optional(ToMatrix(affine)) : std::nullopt;
}

void NoteBoundsChanged(Object& object) {
    for (Object* group = object.group; group && !group->boundsAreStale; group = group->group)
        group->boundsAreStale = true;
}

void SetFrame(Object& object, const FixedRect& frame) {
    const FixedRect before = LocalBounds(object);
    const bool hasContents = (object.members && object.members->Count() > 0) || !PointsOf(object).empty() ||
                             (object.extras && FindObject(object.extras->clip));
    if (const Affine change = RectToRect(before, frame); ScalesLetters(object) && Inverse(change)) {
        StoreMatrix(object, Compose(OwnMatrix(object), change));
    } else if (PlainKind(object) == kObjKindLine) {
        // The frame of a line keeps its direction.
        object.header.localBounds = frame;
        if (PointsOf(object).empty()) StoreData(object, nullptr, sizeof(LineData));
        if (const auto ends = PointsOf(object); !ends.empty()) {
            ends[0] = {frame.top, frame.left};
            ends[1] = {frame.bottom, frame.right};
        }
    } else if (hasContents && !IsEqual(before, frame)) {
        std::optional<Matrix> matrix;
        if (object.extras) std::swap(matrix, object.extras->matrix);
        MoveGeometry(object, RectToRect(before, frame), Subtract(frame.left, before.left),
                     Subtract(frame.top, before.top));
        if (matrix) object.extras->matrix = matrix;
        object.header.localBounds = frame;
    } else {
        object.header.localBounds = frame;
    }
    NoteBoundsChanged(object);
}

void OffsetGeometry(Object& object, Fixed horizontal, Fixed vertical) {
    LocalBounds(object);
    if (object.group)
        if (const auto around = PlacedMatrix(*object.group))
            if (const auto back = Inverse(ToAffine(*around))) {
                const ZVFixedPoint origin = MapPoint(*back, {0, 0});
                const ZVFixedPoint step = MapPoint(*back, {vertical, horizontal});
                horizontal = Subtract(step.h, origin.h);
                vertical = Subtract(step.v, origin.v);
            }
    MoveGeometry(object, Translation(ToPoints(horizontal), ToPoints(vertical)), horizontal, vertical);
    NoteBoundsChanged(object);
}

void SetMatrix(Object& object, const std::optional<Affine>& affine) {
    // One that changes nothing is none.
    if (affine && !std::ranges::equal(ToMatrix(*affine).m, ToMatrix({}).m))
        StoreMatrix(object, *affine);
    else if (object.extras)
        object.extras->matrix.reset();
    NoteBoundsChanged(object);
}

void ApplyTransformation(Object& object, const Affine& onPage) {
    SetMatrix(object, Compose(onPage, OwnMatrix(object)));
}

void MeasureData(Object& object) {
    FixedRect& frame = object.header.localBounds;
    if (PlainKind(object) == kObjKindLine) {
        if (const auto ends = PointsOf(object); !ends.empty())
            frame = {ends[0].v, ends[0].h, ends[1].v, ends[1].h};
    } else if (const PointList* points = PointsIn(object)) {
        frame = PlainKind(object) == kObjKindBezier ? CurveBounds(*points) : PolygonBounds(*points);
    }
    NoteBoundsChanged(object);
}
