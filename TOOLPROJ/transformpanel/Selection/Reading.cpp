#include "TOOLPROJ/transformpanel/Selection/Reading.h"

#include "TOOLPROJ/kits/drafting/Palettes.h"
#include "TOOLPROJ/kits/drafting/Rulers.h"
#include "TOOLPROJ/transformpanel/Geometry/Boxes.h"
#include "TOOLPROJ/transformpanel/Geometry/Matrices.h"

#include <utility>

namespace transform {
namespace {
// From -1 at the left or bottom edge of the frame to 1 at the right or top one.
constexpr int32_t kInfoRotationOffsetH = 0x80000, kInfoRotationOffsetV = 0x100000;

constexpr double TransformState::*kBoxValues[] = {&TransformState::x, &TransformState::y,
                                                  &TransformState::width, &TransformState::height};

void SetValues(TransformState& state, ZVFixedPoint place, Size size) {
    state.x = InPoints(place.h);
    state.y = InPoints(place.v);
    state.width = size.width;
    state.height = size.height;
}

void SetEnds(TransformState& state, ZVFixedPoint start, ZVFixedPoint end) {
    SetValues(state, start, {InPoints(end.h), InPoints(end.v)});
}

void ClearValues(TransformState& state) {
    SetValues(state, {}, {});
    state.skewAngle = state.rotationAngle = 0;
}

void StateFromBox(const Box& box, TransformState& state) {
    int16_t& reference = state.referenceIndex;
    if (state.mode == kModeDistanceAngle) return ClearValues(state);
    if (state.mode == kModeStartEnd ? !IsCorner(reference) : !IsAnchor(reference)) reference = kTopLeft;
    if (state.mode == kModeStartEnd)
        return SetEnds(state, box.nine[reference], box.nine[OppositeOf(reference)]);
    SetValues(state, state.mode == kModeAbsolute ? box.nine[reference] : ZVFixedPoint{}, box.size);
}

// The corner of its box at which a line starts; an upright line tells none.
int16_t StartCorner(const LineData& line, int16_t otherwise) {
    const ZVFixedPoint way = line.end - line.start;
    if (way.h == 0) return otherwise;
    return way.h > 0 ? (way.v >= 0 ? kTopLeft : kBottomLeft) : (way.v <= 0 ? kBottomRight : kTopRight);
}

void StateFromLine(const LineData& line, const Box& box, TransformState& state) {
    int16_t& reference = state.referenceIndex;
    if (state.mode == kModeStartEnd) {
        reference = kNoAnchor;
        SetEnds(state, line.start, line.end);
    } else if (state.mode == kModeDistanceAngle) {
        reference = StartCorner(line, reference);
        const double length = DistanceBetween(line.start, line.end);
        SetValues(state, line.start,
                  {RoundTo(length, 4), length ? RoundTo(SegmentAngle(line.start, line.end), 2) : 0});
    } else {
        if (reference != kCentre && !IsCorner(reference)) reference = kTopLeft;
        SetValues(state, state.mode == kModeAbsolute ? box.nine[reference] : ZVFixedPoint{},
                  {InPoints(Gap(line.start.h, line.end.h)), InPoints(Gap(line.start.v, line.end.v))});
    }
}

// kSelection stands for all selected objects as one.
void StateFromObject(ObjectRef object, TransformState& state) {
    Matrix matrix;
    const bool hasMatrix = host->GetObjectMatrix(object, &matrix);
    state.rotationAngle = hasMatrix ? RotationFromMatrix(matrix).value_or(0) : 0;
    state.objectKind = host->GetObjectKind(object);
    const Box box = BoxOf(object);
    state.rightPageOrigin = IsOnRightPage(std::ranges::min(box.nine, {}, &ZVFixedPoint::h).h);
    if (state.objectKind == kObjKindLine)
        StateFromLine(PlacedEndsOf(object), box, state);
    else
        StateFromBox(box, state);
}

// A value in which the objects differ is 0.
void StateFromEachObject(const std::vector<ObjectRef>& objects, TransformState& state) {
    StateFromObject(objects.front(), state);
    TransformState common = state;
    for (size_t i = 1; i < objects.size(); ++i) {
        StateFromObject(objects[i], state);
        for (const auto value : kBoxValues)
            if (!IsSameLength(common.*value, state.*value)) common.*value = 0;
        if (common.objectKind != state.objectKind) common.objectKind = kObjKindGroup;
    }
    for (const auto value : kBoxValues) state.*value = common.*value;
    state.objectKind = common.objectKind;
}

ZVFixedPoint LocalRotationPoint(ObjectRef object) {
    const FixedRect bounds = SelectionBounds(object);
    const ZVFixedPoint centre = AnchorPoint(bounds, kCentre);
    const auto part = [&](Fixed half, int32_t offset) {
        return host->MultiplyFixed(half, Sum(kFixedOne, host->GetObjectInfo(object, offset)));
    };
    return {Difference(bounds.bottom, part(Difference(bounds.bottom, centre.v), kInfoRotationOffsetV)),
            Sum(bounds.left, part(Difference(centre.h, bounds.left), kInfoRotationOffsetH))};
}

// The anchor at which all objects have their rotation points.
int16_t FindRotationIndex(const std::vector<ObjectRef>& objects) {
    int16_t common = kNoAnchor;
    for (const ObjectRef object : objects) {
        const Anchors nine = BoxOf(object).nine;
        const ZVFixedPoint point = RotationPointOf(object);
        const auto isThere = [&](ZVFixedPoint anchor) { return IsNear(anchor, point, 2 * kFixedOne); };
        const auto index = int16_t(std::ranges::find_if(nine, isThere) - nine.begin());
        if (!IsAnchor(index) || (common != kNoAnchor && index != common)) return kNoAnchor;
        common = index;
    }
    return common;
}

void SetOwnRotationPoint(ObjectRef object, int16_t index) {
    const FixedRect bounds = SelectionBounds(object);
    const ZVFixedPoint centre = AnchorPoint(bounds, kCentre), before = LocalRotationPoint(object);
    const ZVFixedPoint point = LocalPoint(object, BoxOf(object).nine[index]);
    const auto part = [](Fixed way, Fixed half) { return half ? host->DivideFixed(way, half) : 0; };
    const Fixed offsetH = part(Difference(point.h, centre.h), Difference(centre.h, bounds.left));
    const Fixed offsetV = part(Difference(centre.v, point.v), Difference(bounds.bottom, centre.v));
    if (offsetH == host->GetObjectInfo(object, kInfoRotationOffsetH) &&
        offsetV == host->GetObjectInfo(object, kInfoRotationOffsetV))
        return;
    host->SetObjectInfo(object, offsetH, kInfoRotationOffsetH);
    host->SetObjectInfo(object, offsetV, kInfoRotationOffsetV);
    for (const ZVFixedPoint mark : {before, point}) {
        const FixedRect square = SquareAroundPoint(mark, 16 * kFixedOne);
        hostGlobals->hostServices->documents->InvalidateDocumentRect(&square, true, {});
    }
}

template <class Request, class Read> Status AnswerBox(const Request& request, Read read) {
    if (request.mode != kModeAbsolute && request.mode != kModeStartEnd) return -1;
    TransformState state;
    state.mode = Mode(request.mode);
    state.referenceIndex = request.anchor;
    read(state);
    const ZVFixedPoint first = DoublePairToFixed({state.y, state.x});
    const ZVFixedPoint second = DoublePairToFixed({state.height, state.width});
    *request.box = RectOf(first, state.mode == kModeAbsolute ? first + second : second);
    return kNoError;
}
} // namespace

bool ReadSelection(TransformState& state) {
    const std::vector<ObjectRef> objects = MembersOf(kSelection);
    if (objects.empty()) {
        state.rotationIndex = kNoAnchor;
        toolData.groupRotationSet = false;
        state.objectKind = 0;
        ClearValues(state);
        return false;
    }
    const bool isGroup = state.asGroup && objects.size() > 1;
    const auto isLine = [](ObjectRef object) { return host->GetObjectKind(object) == kObjKindLine; };
    if (state.mode == kModeDistanceAngle && (isGroup || !std::ranges::all_of(objects, isLine)))
        state.mode = kModeRelative;
    if (isGroup) {
        state.rotationIndex = toolData.groupRotationSet ? toolData.groupRotationIndex : int16_t(kNoAnchor);
        StateFromObject(kSelection, state);
    } else {
        state.rotationIndex = FindRotationIndex(objects);
        StateFromEachObject(objects, state);
    }
    return true;
}

void TrackSelection() {
    const std::vector<ObjectRef> before = std::exchange(toolData.selection, MembersOf(kSelection));
    if (before != toolData.selection) toolData.groupRotationSet = false;
}

ZVFixedPoint RotationPointOf(ObjectRef object) {
    ZVFixedPoint point = LocalRotationPoint(object);
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) host->TransformPoint(&point, &matrix);
    return point;
}

void SetRotationPoint(int16_t index, const TransformState& state) {
    if (!IsAnchor(index)) return;
    if (host->IsObjectLocked(kSelection)) {
        Refuse(kTextHostLocked);
    } else if (state.asGroup && host->CountMembers(kSelection) > 1) {
        toolData.groupRotationPoint = BoxOf(kSelection).nine[index];
        toolData.groupRotationIndex = index;
        toolData.groupRotationSet = true;
    } else {
        for (const ObjectRef object : MembersOf(kSelection)) SetOwnRotationPoint(object, index);
    }
}

Status ObjectBoxValues(const ObjectBoxRequest& request) {
    return AnswerBox(request, [&](TransformState& state) { StateFromObject(request.object, state); });
}

Status RectBoxValues(const RectBoxRequest& request) {
    return AnswerBox(
        request, [&](TransformState& state) { StateFromBox(BoxOf(request.bounds, request.matrix), state); });
}

} // namespace transform
