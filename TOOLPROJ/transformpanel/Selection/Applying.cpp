// The functions for one object answer false when the transformation is to stop.
#include "TOOLPROJ/transformpanel/Selection/Applying.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/TextFlow.h"
#include "TOOLPROJ/kits/drafting/Palettes.h"
#include "TOOLPROJ/kits/drafting/Rulers.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/transformpanel/Geometry/Boxes.h"
#include "TOOLPROJ/transformpanel/Geometry/Matrices.h"
#include "TOOLPROJ/transformpanel/Selection/Reading.h"

#include <numbers>
#include <optional>
#include <utility>

namespace transform {
namespace {
// The box of a selection that is transformed as a group, from before the change; none when each object is
// transformed by itself.
using Group = std::optional<Box>;

Fixed Radians(double degrees) {
    return InFixed(degrees * std::numbers::pi / 180);
}

bool IsLine(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindLine;
}

// The ends of a line that runs through a box the way that another one does.
LineData EndsIn(FixedRect box, const LineData& like) {
    if (like.end.h < like.start.h) std::swap(box.left, box.right);
    if (like.end.v < like.start.v) std::swap(box.top, box.bottom);
    return {TopLeft(box), BottomRight(box)};
}

// What takes a clip from one frame of its object to another.
void StretchClip(ObjectRef clip, const FixedRect& from, const FixedRect& to) {
    const ZVFixedPoint before = SizeOf(from), now = SizeOf(to), corner = TopLeft(from),
                       way = TopLeft(to) - corner;
    if (before.h == 0 || before.v == 0) return;
    Matrix own, stretch;
    host->GetObjectMatrix(clip, &own);
    host->SetIdentityMatrix(&stretch);
    host->ScaleMatrixAbout(&corner, host->DivideFixed(now.h, before.h), host->DivideFixed(now.v, before.v),
                           &stretch);
    host->TranslateMatrix(way.h, way.v, &stretch);
    host->ConcatMatrix(&stretch, &own);
    host->SetObjectMatrix(clip, &stretch);
}

void SetFrame(ObjectRef object, FixedRect frame) {
    const ObjectRef clip = host->GetClipPathObject(object);
    const FixedRect before = LocalBoundsOf(object), clipBefore = LocalBoundsOf(clip);
    ResizeObjectParams params{object, &frame};
    host->SendObjectMessage(object, kMsgResizeObject, &params);
    host->SetObjectFrame(object, &frame);
    if (IsPlainText(object) && Gap(SizeOf(before).h, SizeOf(frame).h) > kFixedOne / 64) {
        host->SetObjectInfo(object, 0, kInfoFirst); // it no longer grows with its words
        host->RelayoutTextObject(object, kLayoutOfFrame);
    }
    // The host takes a new frame of a text or a module's object for one that follows its contents, and leaves
    // the clip where it is.
    if (clip != kNoObject && LocalBoundsOf(clip) == clipBefore) StretchClip(clip, before, frame);
    host->ReportObjectOperation(object, kOperationResize);
}

// A new frame before the matrix. A line keeps its direction.
void SetObjectLocalGeometry(ObjectRef object, const FixedRect& frame) {
    Matrix matrix;
    if (IsLine(object)) {
        const FixedRect own = LocalBoundsOf(object);
        const LineData ends = EndsIn(frame, {TopLeft(own), BottomRight(own)});
        SetFrame(object, RectOf(ends.start, ends.end));
    } else if (host->GetObjectMatrix(object, &matrix)) {
        SetFrame(object, frame);
    } else {
        host->FitObjectToRect(object, &frame);
    }
}

bool PlaceLine(ObjectRef line, const LineData& onPage) {
    SetFrame(line, RectOf(LocalPoint(line, onPage.start), LocalPoint(line, onPage.end)));
    return true;
}

bool SetMatrix(ObjectRef object, const Matrix& matrix, int16_t operation = kOperationTransform) {
    if (host->SetObjectMatrix(object, &matrix) != kNoError) return false;
    host->ReportObjectOperation(object, operation);
    return true;
}

bool ScaleByMatrix(ObjectRef object, ZVFixedPoint centre, double horizontal, double vertical) {
    Matrix matrix;
    host->GetObjectMatrix(object, &matrix);
    host->ScaleMatrixAbout(&centre, InFixed(horizontal), InFixed(vertical), &matrix);
    return SetMatrix(object, matrix);
}

// How far a typed X or Y moves the reference point.
ZVFixedPoint ShiftOf(const TransformState& state, ZVFixedPoint reference, ChangeKind kind) {
    const ZVFixedPoint way =
        DoublePairToFixed({state.y, state.x}) - (state.mode == kModeRelative ? ZVFixedPoint{} : reference);
    return {kind == kChangeY ? way.v : 0, kind == kChangeX ? way.h : 0};
}

Size InProportion(Size size, Size before, bool proportional) {
    if (!proportional) return size;
    if (!IsSameLength(size.width, before.width))
        return {size.width, size.height * Ratio(size.width, before.width)};
    if (!IsSameLength(size.height, before.height))
        return {size.width * Ratio(size.height, before.height), size.height};
    return size;
}

LineData MapLineBox(const LineData& ends, const TransformState& state, ChangeKind kind) {
    FixedRect box = Ordered(RectOf(ends.start, ends.end));
    const Size before{InPoints(SizeOf(box).h), InPoints(SizeOf(box).v)};
    Size size{kind == kChangeWidth ? state.width : before.width,
              kind == kChangeHeight ? state.height : before.height};
    if (IsSameLength(size.width, 0) && IsSameLength(size.height, 0)) size = before;
    size = InProportion(size, before, state.proportional);
    box = Shifted(box, ShiftOf(state, AnchorPoint(box, state.referenceIndex), kind));
    ResizeRectAbout(box, InFixed(size.width), InFixed(size.height), state.referenceIndex);
    return EndsIn(box, ends);
}

bool SetLineEnds(ObjectRef line, const TransformState& state, ChangeKind kind) {
    LineData ends = PlacedEndsOf(line);
    if (kind == kChangeX) ends.start.h = InFixed(state.x);
    if (kind == kChangeY) ends.start.v = InFixed(state.y);
    if (kind == kChangeWidth) ends.end.h = InFixed(state.width);
    if (kind == kChangeHeight) ends.end.v = InFixed(state.height);
    if (IsNear(ends.start, ends.end, InFixed(0.00006))) return Refuse(kTextNoSize);
    return PlaceLine(line, ends);
}

bool LineFromDistanceAngle(ObjectRef line, const TransformState& state, ChangeKind kind) {
    LineData ends = PlacedEndsOf(line);
    const double length = kind == kChangeWidth ? state.width : DistanceBetween(ends.start, ends.end);
    if (length == 0) return Refuse(kTextNoSize);
    if (kind == kChangeWidth || kind == kChangeHeight)
        ends.end = EndOfLine(ends.start, length,
                             kind == kChangeHeight ? state.height : SegmentAngle(ends.start, ends.end));
    const ZVFixedPoint shift = ShiftOf(state, ends.start, kind);
    return PlaceLine(line, {ends.start + shift, ends.end + shift});
}

bool MoveResizeLine(ObjectRef line, const TransformState& state, ChangeKind kind) {
    if (state.mode == kModeStartEnd) return SetLineEnds(line, state, kind);
    if (!IsAnchor(state.referenceIndex)) return Refuse(kTextNoReference);
    if (state.mode == kModeDistanceAngle) return LineFromDistanceAngle(line, state, kind);
    return PlaceLine(line, MapLineBox(PlacedEndsOf(line), state, kind));
}

bool SetBoxEnds(ObjectRef object, const TransformState& state, ChangeKind kind) {
    Anchors nine = BoxOf(object).nine;
    if (!SolveStartEndBox(nine, DoublePairToFixed({state.y, state.x}),
                          DoublePairToFixed({state.height, state.width}), state.referenceIndex,
                          state.proportional, kind))
        return false;
    SetObjectLocalGeometry(object, LocalRectFromNinePoints(object, nine));
    return true;
}

void MoveBox(ObjectRef object, const TransformState& state, ChangeKind kind) {
    const ZVFixedPoint shift = ShiftOf(state, BoxOf(object).nine[state.referenceIndex], kind);
    host->MoveObjectBy(object, shift.h, shift.v);
}

void ResizeBox(ObjectRef object, const TransformState& state, ChangeKind kind) {
    const Box box = BoxOf(object);
    Size size = box.size;
    if (kind == kChangeWidth && state.width != 0) size.width = std::abs(state.width);
    if (kind == kChangeHeight && state.height != 0) size.height = std::abs(state.height);
    size = InProportion(size, box.size, state.proportional);
    if (state.proportional && IsWholeText(object)) {
        ScaleByMatrix(object, box.nine[state.referenceIndex], Ratio(size.width, box.size.width),
                      Ratio(size.height, box.size.height));
        return;
    }

    Anchors nine = box.nine;
    ReshapeNinePoints(nine, box.BetweenAnchors(size), state.referenceIndex);
    FixedRect frame = LocalRectFromNinePoints(object, nine);
    const Size own = box.InFrame(size);
    // The way from the page back into a turned frame is a little off.
    if (box.isOnlyTurned) ResizeRectAbout(frame, InFixed(own.width), InFixed(own.height), kCentre);
    SetObjectLocalGeometry(object, frame);
}

bool MoveResizeObject(ObjectRef object, const TransformState& state, ChangeKind kind) {
    if (IsLine(object)) return MoveResizeLine(object, state, kind);
    if (!IsAnchor(state.referenceIndex)) return Refuse(kTextNoReference);
    if (state.mode == kModeDistanceAngle) return true; // which only lines have
    if (state.mode == kModeStartEnd) return SetBoxEnds(object, state, kind);
    (kind == kChangeX || kind == kChangeY ? MoveBox : ResizeBox)(object, state, kind);
    return true;
}

bool MoveResizeGroupMember(ObjectRef object, const TransformState& state, const Box& group) {
    if (state.mode == kModeDistanceAngle) return false;
    const bool hasEnds = state.mode == kModeStartEnd;
    const Size size{std::abs(state.width - (hasEnds ? state.x : 0)),
                    std::abs(state.height - (hasEnds ? state.y : 0))};
    const auto factor = [](double now, double before) {
        return IsSameLength(now, before) ? 1 : Ratio(now, before);
    };
    const Size scale =
        InProportion({factor(size.width, group.size.width), factor(size.height, group.size.height)}, {1, 1},
                     state.proportional);
    if ((size.width == 0 && size.height == 0) || InFixed(scale.width) == 0 || InFixed(scale.height) == 0)
        return Refuse(kTextNoSize);

    const ZVFixedPoint reference = group.nine[state.referenceIndex];
    const ZVFixedPoint shift = ShiftOf(state, reference, kChangeX) + ShiftOf(state, reference, kChangeY);
    if (shift.h || shift.v) host->MoveObjectBy(object, shift.h, shift.v);
    return (IsSameLength(scale.width, 1) && IsSameLength(scale.height, 1)) ||
           ScaleByMatrix(object, reference + shift, scale.width, scale.height);
}

bool ApplyScale(ObjectRef object, const TransformState& state, const Group& group) {
    const double horizontal = state.scaleH / 100,
                 vertical = state.proportional ? horizontal : state.scaleV / 100;
    if (horizontal == 1 && vertical == 1) return false;
    if (InFixed(horizontal) == 0 || InFixed(vertical) == 0) return Refuse(kTextNoSize);
    if (!IsAnchor(state.referenceIndex)) return Refuse(kTextNoReference);
    if (Matrix matrix; group || host->GetObjectKind(object) == kObjKindGroup || IsWholeText(object) ||
                       host->GetObjectMatrix(object, &matrix))
        return ScaleByMatrix(object, (group ? *group : BoxOf(object)).nine[state.referenceIndex], horizontal,
                             vertical);
    FixedRect frame = SelectionBounds(object);
    ResizeRectAbout(frame, host->MultiplyFixed(InFixed(horizontal), SizeOf(frame).h),
                    host->MultiplyFixed(InFixed(vertical), SizeOf(frame).v), state.referenceIndex);
    SetObjectLocalGeometry(object, frame);
    return true;
}

bool ApplyRotation(ObjectRef object, const TransformState& state, const Group& group) {
    if (state.rotationAngle == 0) return true;
    if (group && !toolData.groupRotationSet) return Refuse(kTextNoRotationPoint);
    Matrix matrix;
    host->GetObjectMatrix(object, &matrix);
    BuildRotationAbout(
        group ? toolData.groupRotationPoint : RotationPointOf(object),
        Radians(state.rotationDirection == kClockwise ? -state.rotationAngle : state.rotationAngle), matrix);
    return SetMatrix(object, matrix, kOperationRotate);
}

bool IsInDrawingArea(const FixedRect& bounds) {
    constexpr Fixed kLimit = 32000 * kFixedOne;
    return std::min(bounds.left, bounds.top) >= -kLimit && std::max(bounds.right, bounds.bottom) <= kLimit;
}

bool ApplySkew(ObjectRef object, const TransformState& state, const Group& group) {
    constexpr Fixed kUpright = kFixedOne / 256;
    if (state.skewAngle == 0) return false;
    if (!IsAnchor(state.referenceIndex)) return Refuse(kTextNoReference);
    const Anchors nine = (group ? *group : BoxOf(object)).nine;
    int16_t direction = state.skewDirection;
    ZVFixedPoint centre = nine[state.referenceIndex];
    if (!group) {
        centre = LocalPoint(object, centre);
        // The skew comes before the object's matrix, which may lay the object on its side.
        if (Gap(LocalPoint(object, nine[kTopLeft]).h, LocalPoint(object, nine[kBottomLeft]).h) > kUpright)
            direction = direction == kSkewHorizontal ? kSkewVertical : kSkewHorizontal;
    }
    Matrix saved;
    host->GetObjectMatrix(object, &saved);
    Matrix matrix = saved;
    // A group is skewed on the page, after the matrices of its members, so that they stay together.
    if (group) host->SetIdentityMatrix(&matrix);
    if (!BuildSkewAbout(direction, centre, Radians(-state.skewAngle), matrix)) return Refuse(kTextSkewTooFar);
    if (group) host->ConcatMatrix(&matrix, &saved);
    if (!SetMatrix(object, matrix)) return false;
    // A matrix whose translation has reached its limit no longer keeps the centre in place.
    const auto isAtLimit = [](Fixed value) { return value == INT32_MAX || value == INT32_MIN; };
    if (IsInDrawingArea(PlacedBoundsOf(object)) && std::ranges::none_of(matrix.m, isAtLimit)) return true;
    SetMatrix(object, saved);
    return Refuse(kTextSkewTooFar);
}

bool Apply(ObjectRef object, const TransformState& state, ChangeKind kind, const Group& group) {
    switch (kind) {
    case kChangeScale:
        return ApplyScale(object, state, group);
    case kChangeRotation:
        return ApplyRotation(object, state, group);
    case kChangeSkew:
        return ApplySkew(object, state, group);
    default:
        return group ? MoveResizeGroupMember(object, state, *group) : MoveResizeObject(object, state, kind);
    }
}

bool MayTransform(ChangeKind kind) {
    constexpr uint32_t kObjFlagNoTransform = kObjectForeign;
    const auto isFixed = [](ObjectRef object) {
        return (host->GetObjectFlags(object) & kObjFlagNoTransform) != 0;
    };
    const bool isLocked = host->IsObjectLocked(kSelection),
               turns = kind == kChangeSkew || kind == kChangeRotation;
    if (!isLocked && !(turns && std::ranges::any_of(LeavesOf(kSelection), isFixed))) return true;
    ReleaseCapture();
    return Refuse(isLocked ? kTextHostLocked : kTextNotTransformable);
}
} // namespace

// Answers how many were changed. Whatever follows several objects, such as smart lines, hears of it once,
// when all are in their places; else it would take along what is changed next.
static size_t ApplyToAll(const std::vector<ObjectRef>& objects, const TransformState& state, ChangeKind kind,
                         const Group& group) {
    const bool areSeveral = objects.size() > 1;
    size_t changed = 0;
    {
        const ReplacedValue tracking(hostGlobals->changeTrackingOff,
                                     int16_t(areSeveral || hostGlobals->changeTrackingOff));
        while (changed < objects.size() && Apply(objects[changed], state, kind, group))
            host->RecalculateObject(objects[changed++], true);
    }
    if (areSeveral && changed > 0)
        host->ReportObjectOperation(kSelection,
                                    kind == kChangeRotation ? kOperationRotate : kOperationTransform);
    return changed;
}

void ApplyTransform(TransformState state, ChangeKind kind) {
    const std::vector<ObjectRef> objects = MembersOf(kSelection);
    if (objects.empty() || !MayTransform(kind)) return;
    const Group group = state.asGroup && objects.size() > 1 ? Group(BoxOf(kSelection)) : std::nullopt;
    if (group && !IsAnchor(state.referenceIndex)) state.referenceIndex = kTopLeft;

    UndoableChange change(LoadResString(kTextUndo), LoadResString(kTextRedo));
    // The host keeps the objects whole: their old frames wouldn't bring the points of a path back exactly.
    if (change.Refusal() || host->ApplyObjectOperation(kOperationTransform, nullptr) != kNoError) return;
    const SelectionSuite& selection = *hostGlobals->hostServices->selection;
    selection.HideSelectionMarks();
    host->InvalidateObject(kSelection, true);
    const size_t changed = ApplyToAll(objects, state, kind, group);
    if (changed > 0) host->NoteDocumentChange();
    change.End(changed > 0 ? kNoError : Status(-1));
    host->InvalidateObject(kSelection, true);
    selection.ShowSelectionMarks();
}

} // namespace transform
