// What presses, drags and context clicks do to the edited gradient.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Gradient/Drawing/Placement.h"
#include "TOOLPROJ/Gradient/Editing/Editor.h"
#include "TOOLPROJ/Gradient/Editing/StopValues.h"
#include "TOOLPROJ/Gradient/Editing/ToolEvents.h"
#include "TOOLPROJ/Gradient/Editing/TransparencyTools.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {

void Move(ZVFixedPoint& percent, Point step) {
    percent = ToFixed(FromFixed(percent) + step);
}

// The first drag on an object fades it in from the press to the release.
void BeginTransparency(GradientDescription& description, ZVFixedPoint pressPercent) {
    description.kind = GetTransparencyToolKind();
    description.startOpacity = 0;
    description.endOpacity = kFullOpacity;
    description.firstPercent = description.secondPercent = pressPercent;
}

// One step of a drag. Without a handle the whole gradient moves.
void MoveGradientHandle(GradientEditSession& session, GradientHandle handle, Point to, Point from) {
    GradientDescription& description = session.description;
    if (handle >= kHandleFirstStop) {
        const float position = GradientPositionAt(CurrentHandles(), to);
        if (position != kNoPosition) description.positions[handle - kHandleFirstStop] = position;
        host->SetCursorShape(position != kNoPosition ? kMoveStopCursor : kRemoveStopCursor);
        return;
    }
    const Box bounds = FillBoundsOf(session.object);
    const bool isFirst = handle != kHandleSecondPoint;
    ZVFixedPoint& dragged = isFirst ? description.firstPercent : description.secondPercent;
    const Point start = handle == kHandleNone ? bounds.FractionOf(from) * 100 : FromFixed(dragged);
    const Point step = bounds.FractionOf(to) * 100 - start;
    Move(dragged, step);
    if (handle == kHandleNone || host->IsOptionKeyDown())
        Move(isFirst ? description.secondPercent : description.firstPercent, step);
}

void SetDragCursor(GradientHandle handle) {
    if (handle >= kHandleFirstStop)
        host->SetCursorShape(kMoveStopCursor);
    else if (handle != kHandleNone)
        host->SetCursorShape(host->IsOptionKeyDown() ? kHandCursor : kHandleCursor);
}

// Answers whether the gradient has changed.
bool TrackGradientHandle(GradientEditSession& session, Point press, GradientHandle handle) {
    GradientDescription& description = session.description;
    const HandleLayout layout = CurrentHandles();
    const int32_t toolKind = GetTransparencyToolKind();
    const bool givesDirection = toolKind != kGradientNone && !IsBoxKind(toolKind);
    const ReplacedValue constraint(hostGlobals->dragConstraint,
                                   handle == kHandleSecondPoint && !givesDirection ? kToSquare
                                                                                   : kToDirection);
    const ReplacedValue dragging(description.dragging, 1);
    Point previous = handle == kHandleFirstPoint    ? layout.first
                     : handle == kHandleSecondPoint ? layout.second
                                                    : press;
    ZVFixedPoint pointer = ToFixed(previous);
    host->TransformPoint(&pointer, &session.matrix);
    host->SetTrackingOrigin(&pointer);
    SetDragCursor(handle);

    const bool isInside =
        layout.kind != kGradientNone && Box::Around(layout.first, layout.second).Contains(press);
    const bool begins = layout.kind == kGradientNone && toolKind != kGradientNone && !description.isColor;
    if (handle == kHandleNone && !isInside && !begins) return false;
    bool hasMoved = false;
    while (host->IsMouseStillDown() && CurrentSession()) {
        host->GetMouseDocumentPosition(&pointer, false);
        const Point now = session.ToObject(pointer);
        if (now == previous) continue;
        if (begins && !hasMoved) {
            BeginTransparency(description, PointToBoundsPercent(press, FillBoundsOf(session.object)));
            handle = kHandleSecondPoint;
        }
        MoveGradientHandle(session, handle, now, std::exchange(previous, now));
        RefreshGradientEditor(true);
        hasMoved = true;
    }
    if (!CurrentSession() || !hasMoved) return false;
    if (handle >= kHandleFirstStop && !IsInHitRegion(CurrentHandles(), previous))
        RemoveGradientStop(description, handle);
    if (IsBoxKind(description.kind)) OrderCorners(description.firstPercent, description.secondPercent);
    return true;
}

// A new stop comes out of the outer end of the rings' stop line, with the value that the gradient has there.
GradientHandle PullOutStop(GradientDescription& description) {
    const HandleValue outermost{GradientColorAt(description, 0, kHandleFirstPoint),
                                GradientOpacityAt(description, 0, kHandleFirstPoint)};
    if (!SetGradientHandleValue(description, 0, outermost, kHandleNone)) return kHandleNone;
    return kHandleFirstStop + description.stopCount - 1;
}

} // namespace

bool PressGradientEditor(ZVFixedPoint where) {
    GradientEditSession* session = CurrentSession();
    if (!session) return false;
    const Point point = session->ToObject(where);
    const HandleLayout layout = CurrentHandles();
    GradientHandle handle = HitTestGradientHandles(layout, point, true);
    if (handle == kHandleNone && layout.kind == kGradientSpiral) return true;
    const bool isNewStop = handle == kHandleNone && IsRingKind(layout.kind) &&
                           HitTestGradientEnds(layout, point) == kHandleSecondPoint;
    if (isNewStop) handle = PullOutStop(session->description);
    if (TrackGradientHandle(*session, point, handle))
        ApplyEditedGradient();
    else if (isNewStop && CurrentSession())
        RemoveGradientStop(session->description, handle);
    return true;
}

void AdjustGradientCursor(ZVFixedPoint where) {
    const GradientEditSession* session = CurrentSession();
    if (!session || session->description.kind == kGradientNone || session->description.dragging) return;
    const Point point = session->ToObject(where);
    const HandleLayout layout = CurrentHandles();
    const GradientHandle handle = HitTestGradientHandles(layout, point, false);
    if (handle != kHandleNone)
        host->SetCursorShape(handle < kHandleFirstStop && host->IsOptionKeyDown() ? kHandCursor
                                                                                  : kHandleCursor);
    else if (IsRingKind(layout.kind) && Box::Around(layout.first, layout.second).Contains(point))
        host->SetCursorShape(kHandCursor);
    else
        host->SetCursorShape(IsInHitRegion(layout, point) ? kCrossCursor : kArrowCursor);
}

std::optional<ClickedValue> FindClickedValue(ZVFixedPoint where) {
    const GradientEditSession* session = CurrentSession();
    if (!session) return {};
    const Point point = session->ToObject(where);
    const HandleLayout layout = CurrentHandles();
    const GradientHandle handle = HitTestGradientEnds(layout, point);
    if (handle >= kHandleFirstStop) return ClickedValue{handle, 0};
    // Of all other kinds the first point lies where the gradient ends.
    if (handle != kHandleNone)
        return ClickedValue{layout.kind == kGradientDirectional ? handle : 1 - handle, 0};
    const float position = GradientPositionAt(layout, point);
    if (position == kNoPosition) return {};
    return ClickedValue{kHandleNone, position};
}

POINT ScreenPointOf(ShortPoint viewPoint) {
    POINT point{viewPoint.h, viewPoint.v};
    ClientToScreen(host->GetActiveHostWindow(), &point);
    return point;
}
