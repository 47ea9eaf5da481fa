// Dragging a new gradient out across the selected objects, which then share it.
#include "TOOLPROJ/Gradient/Drawing/Layout.h"
#include "TOOLPROJ/Gradient/Editing/Apply.h"
#include "TOOLPROJ/Gradient/Editing/ToolEvents.h"
#include "TOOLPROJ/Gradient/Editing/VectorTool.h"
#include "TOOLPROJ/Gradient/Palette/Following.h"
#include "TOOLPROJ/Gradient/Palette/Palette.h"
#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"
#include "TOOLPROJ/Gradient/Texts.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {

// Answers where the button was released.
ZVFixedPoint TrackRubberBand(int32_t kind, ZVFixedPoint press) {
    const ReplacedValue constraint(hostGlobals->dragConstraint,
                                   IsBoxKind(kind) ? hostGlobals->dragConstraint : kToDirection);
    const auto invert = [&](ZVFixedPoint end) {
        const ObjectDrawProcs& bracket = *hostGlobals->currentView->objectProcs;
        bracket.BeginViewDrawing();
        const OnExit finish(bracket.EndViewDrawing);
        const KeptViewState kept;
        View().ResetViewDrawing();
        View().SetViewMode(kDrawInverted);
        FixedRect box;
        host->PointsToFixedRect(&press, &end, &box);
        if (!IsBoxKind(kind))
            View().DrawViewLine(press, end);
        else
            (kind == kGradientElliptical ? View().DrawViewOval : View().DrawViewRect)(kDrawFrame, &box);
    };
    host->SetTrackingOrigin(&press);
    ZVFixedPoint end = press;
    invert(end);
    while (host->IsMouseStillDown()) {
        ZVFixedPoint now;
        host->GetMouseDocumentPosition(&now, false);
        if (FromFixed(now) == FromFixed(end)) continue;
        invert(std::exchange(end, now));
        invert(end);
    }
    invert(end);
    return end;
}

void ListLeaves(ObjectRef object, std::vector<ObjectRef>& leaves) {
    if (host->GetObjectKind(object) != kObjKindGroup) return leaves.push_back(object);
    for (int32_t i = 0; i < host->CountMembers(object); ++i) ListLeaves(host->GetMember(object, i), leaves);
}

Box PlacedBoundsOf(ObjectRef object) {
    FixedRect bounds, frame;
    host->GetObjectPlacedBounds(object, &bounds);
    if (host->GetObjectKind(object) != kObjKindText) return FromFixed(bounds);
    host->GetTextFrameBounds(object, &frame);
    return FromFixed(FixedRect{std::min(bounds.top, frame.top), std::max(bounds.left, frame.left),
                               std::max(bounds.bottom, frame.bottom), std::min(bounds.right, frame.right)});
}

Box UnionObjectBounds(const std::vector<ObjectRef>& objects) {
    Box all = PlacedBoundsOf(objects.front());
    for (const ObjectRef object : objects) all = all.With(PlacedBoundsOf(object));
    return all;
}

void SetPointsFromDragRect(Gradient& gradient, ZVFixedPoint press, ZVFixedPoint release, Box reference) {
    reference.bottomRight = reference.bottomRight + Point{1, 1};
    if (IsSweepKind(gradient->kind)) reference = reference.Square();
    ClearGradientMark(gradient.Record());
    gradient.Set(kGradientRelativePoints);
    gradient->first = ToFixed(reference.FractionOf(FromFixed(press)));
    gradient->second = ToFixed(reference.FractionOf(FromFixed(release)));
    if (IsBoxKind(gradient->kind)) OrderCorners(gradient->first, gradient->second);
}

// Each object shows its part of the gradient that covers them all.
Status ApplyNewGradientToSelection(const Gradient& gradient, const std::vector<ObjectRef>& objects) {
    host->BeginWaitCursor();
    const OnExit done(host->EndWaitCursor);
    const bool isPen = host->IsPenColorTarget();
    if (const Status status = host->ApplyFillToSelection(kFillGradient, gradient.Record(), gradient.Size(),
                                                         Palette().name.c_str(), isPen))
        return status;
    const Box all = UnionObjectBounds(objects);
    for (const ObjectRef object : objects) {
        if (HasTransparentStops(gradient))
            if (const Status status =
                    hostGlobals->hostServices->attributes->RefreshTransparency(object, isPen))
                return status;
        const BoxGeometry geometry = GeometryOfBounds(all, PlacedBoundsOf(object));
        (isPen ? host->SetPenBoxGeometry : host->SetFillBoxGeometry)(object, &geometry);
    }
    return kNoError;
}

} // namespace

Status DragNewGradient(ZVFixedPoint press) {
    std::vector<ObjectRef> objects;
    ListLeaves(kSelection, objects);
    if (objects.empty()) return kNoError;
    if (!CanUseGradientToolOnSelection() || host->IsEditingBlocked() || host->IsObjectLocked(kSelection)) {
        ShowFailure(kTextCannotChange);
        return kNoError;
    }
    Gradient gradient = Palette().working;
    ZVFixedPoint release = TrackRubberBand(gradient->kind, press);
    Box reference = UnionObjectBounds(objects);
    // A gradient turns with its object, so on a turned one the drag is turned back first.
    if (Matrix matrix; objects.size() == 1 && host->GetObjectMatrix(objects[0], &matrix)) {
        host->InverseTransformPoint(&press, &matrix);
        host->InverseTransformPoint(&release, &matrix);
        reference = FillBoundsOf(objects[0]);
    }
    SetPointsFromDragRect(gradient, press, release, reference);
    RefreshRampCache(gradient);

    const Status status =
        ChangeGradient(objects.front(), true, [&] { return ApplyNewGradientToSelection(gradient, objects); });
    FollowSelectionGradient();
    return status;
}
