#include "TOOLPROJ/Envelope/Editing/EditMode.h"

#include "Core/API/Drawing.h"
#include "TOOLPROJ/Envelope/Editing/Undo.h"
#include "TOOLPROJ/Envelope/Mesh/Edges.h"
#include "TOOLPROJ/Envelope/Objects/Record.h"
#include "TOOLPROJ/kits/drafting/Feedback.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace envelope {

namespace {

// Hangs on the edit path, whose points lie on the page.
struct EnvelopeEditState {
    ObjectRef object;
    EnvelopeStyle style;
    Matrix matrix;
    bool isDragging; // a node of shaped edges
    size_t node;
    ZVFixedPoint snapshot[kEdgePoints]; // at the press, without the matrix
};

EditPathRef EditPath() {
    return {host->GetVariableValue(host->FindModuleVariable(kToolCodeEnvelope, kEditPathVariable))};
}

void SetEditPath(EditPathRef path) {
    host->SetVariableValue(host->FindModuleVariable(kToolCodeEnvelope, kEditPathVariable), path.value);
}

// Null while the mode doesn't run.
EnvelopeEditState* EditState() {
    return Block<EnvelopeEditState>(host->GetEditPathData(EditPath()));
}

std::span<ZVFixedPoint> LivePoints() {
    int32_t count = 0;
    ZVFixedPoint* const points = host->GetPathPoints(EditPath(), &count);
    return {points, size_t(count)};
}

Points CopyOfLivePoints() {
    const std::span<ZVFixedPoint> points = LivePoints();
    return {points.begin(), points.end()};
}

void InvalidatePath() {
    constexpr int32_t kMargin = 5; // pixels
    FixedRect area = BoundsOf(LivePoints());
    host->InsetFixedRect(&area, -host->PixelsToDocumentWidth(kMargin),
                         -host->PixelsToDocumentHeight(kMargin));
    host->InvalidateDocRect(&area);
}

void ShowOutline(const EnvelopeEditState& state, Points outline) {
    if (outline.size() != LivePoints().size()) return;
    host->TransformPoints(outline.data(), int32_t(outline.size()), &state.matrix);
    InvalidatePath();
    std::ranges::copy(outline, LivePoints().begin());
    InvalidatePath();
}

// Points that haven't moved stay as they are stored.
void StoreChangesSince(const EnvelopeEditState& state, const Points& before) {
    const Points now = CopyOfLivePoints();
    std::optional<Envelope> envelope = EnvelopeOf(state.object);
    if (!envelope || envelope->outline.size() != now.size()) return;
    bool hasChanged = false;
    for (size_t i = 0; i < now.size(); ++i) {
        if (now[i] == before[i]) continue;
        host->InverseTransformPoint(&(envelope->outline[i] = now[i]), &state.matrix);
        hasChanged = true;
    }
    if (hasChanged) RecordEditCurveUndo(state.object, [&] { AttachEnvelope(state.object, *envelope); });
}

bool KeepsEdgeShapes(const EnvelopeEditState& state) {
    return HasShapedEdges(state.style) && LivePoints().size() == kEdgePoints;
}

// Of shaped edges only the nodes can be dragged.
void DragOutlinePoint(EnvelopeEditState& state, ListenerRef tracker, TrackerPoint press) {
    const auto drag = [&] { host->DefaultEditHandling(tracker, nullptr, kMsgTrackerMouseDown, &press); };
    if (!KeepsEdgeShapes(state)) return drag();
    const int32_t index = host->HitTestEditPoint(EditPath(), &press.point);
    const std::optional<Envelope> envelope = EnvelopeOf(state.object);
    if (index < 0 || !envelope || (size_t(index) % kSegment != 0 && size_t(index) != kEdgePoints - 1)) return;
    state.node = size_t(index + 1) / kSegment % kEdgeNodes;
    std::ranges::copy(envelope->outline, state.snapshot);
    const ReplacedValue dragging(state.isDragging, true);
    host->DeselectEditPoints();
    drag();
    host->DeselectEditPoints();
}

// All points are set here, which leaves the host nothing to move.
void OnConstrainDrag(const EnvelopeEditState& state, EditPointDrag& drag) {
    host->ConstrainEditPoint(&drag);
    if (!state.isDragging) return;
    ZVFixedPoint to = *drag.point;
    host->InverseTransformPoint(&to, &state.matrix);
    ShowOutline(state,
                ApplyEdgeConstraint(state.style, {std::begin(state.snapshot), std::end(state.snapshot)},
                                    state.node, to));
    *drag.point = LivePoints()[size_t(drag.index)];
    drag.result = 1;
}

void NudgeOutline(const EnvelopeEditState& state, int16_t key) {
    const Points before = CopyOfLivePoints();
    host->NudgeEditPoints(key);
    StoreChangesSince(state, before);
}

// As a step for undo, however it comes about: without it a redone move would find the outline still shown.
void EndEditing(ObjectRef object) {
    RecordExitUndo(object);
    ExitEnvelopeEdit();
}

bool TakeKey(const EnvelopeEditState& state, int16_t key) {
    const bool isArrow = key >= kKeyLeft && key <= kKeyDown;
    if (isArrow) NudgeOutline(state, key);
    if (key == kKeyEscape) EndEditing(state.object);
    return isArrow || key == kKeyEscape || key == kKeyBackspace || key == kKeyDelete;
}

void SetEditCursor(ZVFixedPoint point) {
    SetHostCursor(host->HitTestEditPoint(EditPath(), &point) >= 0 ? kPointCursor
                  : host->HitEditPathAt(&point)                   ? kMoveCursor
                                                                  : kArrowCursor);
}

// The host leaves it out while it is edited.
void DrawEditedObject(ObjectRef object) {
    uint32_t& flags = host->GetObjectHeader(object)->flags;
    const ReplacedValue shown(flags, flags & ~kObjectEdited);
    const ViewDrawing drawing;
    host->DrawObject(object);
}

uint8_t EditHandler(ListenerRef tracker, void* auxData, uint32_t message, void* params) {
    EnvelopeEditState* const state = EditState();
    if (!state || !host->GetObjectHeader(state->object))
        return host->DefaultEditHandling(tracker, auxData, message, params);
    switch (message) {
    case kMsgTrackerMouseDown: {
        const Points before = CopyOfLivePoints();
        DragOutlinePoint(*state, tracker, *static_cast<const TrackerPoint*>(params));
        StoreChangesSince(*state, before);
        return 1;
    }
    case kMsgEditConstrainDrag:
        OnConstrainDrag(*state, *static_cast<EditPointDrag*>(params));
        return 1;
    case kMsgToolObjectCreated:
        host->RecalculateObject(state->object, true);
        return 1;
    case kMsgTrackerAdjustCursor:
        SetEditCursor(static_cast<const TrackerPoint*>(params)->point);
        return 1;
    case kMsgTrackerKey:
        return TakeKey(*state, static_cast<const TrackerKey*>(params)->character);
    case kMsgTrackerToolChanged:
        if (const OwnerCode code = host->GetToolRecord(static_cast<const ToolSelection*>(params)->tool)->code;
            code == FourCC("MAGN") || code == FourCC("HAND"))
            return 1;
        [[fallthrough]];
    case kMsgTrackerDoubleClick:
    case kMsgTrackerEnd:
        EndEditing(state->object);
        return 1;
    case kMsgIdle:
        return 1;
    case kMsgTrackerRedraw:
        DrawEditedObject(state->object);
        [[fallthrough]];
    default:
        return host->DefaultEditHandling(tracker, auxData, message, params);
    }
}

// The object may have been moved and resized since.
void BringOutlineUpToDate(ObjectRef object, Envelope& envelope) {
    const FixedRect frame = LocalBoundsOf(object);
    envelope.outlineBounds = MapRectBetweenRects(envelope.outlineBounds, envelope.referenceBounds, frame);
    MapPointsBetweenRects(envelope.outline, envelope.referenceBounds, frame);
    envelope.referenceBounds = frame;
    RewriteEnvelope(object, envelope);
}

EditPathRef MakeEditPath(size_t count) {
    const EditPathRef path = host->NewEditPath();
    host->SetEditPathData(path, host->AllocateBlock(sizeof(EnvelopeEditState), kMovableZeroed));
    return host->GetEditPathData(path) && host->SetPathPointCount(path, int32_t(count)) ? path
                                                                                        : EditPathRef();
}

} // namespace

bool EnterEnvelopeEdit(ObjectRef object) {
    std::optional<Envelope> envelope = EnvelopeOf(object);
    if (!envelope || host->IsObjectEditLocked(object)) return false;
    host->SendToolEvent(kMsgTrackerEnd, nullptr);
    SetEditPath({});
    if (!host->BeginEditMode(EditHandler)) return false;
    SetEditPath(MakeEditPath(envelope->outline.size()));
    EnvelopeEditState* const state = EditState();
    if (!state) {
        host->EndEditMode();
        return false;
    }
    state->object = object;
    state->style = envelope->style;
    host->GetObjectMatrix(object, &state->matrix);
    host->InvalidateObject(kSelection, true);
    host->DeselectAll();
    BringOutlineUpToDate(object, *envelope);
    ShowStoredOutline(object);
    return true;
}

void ExitEnvelopeEdit() {
    if (!EditState()) return;
    InvalidatePath();
    host->EndObjectEdit(EditState()->object, true);
    SetEditPath({});
    host->EndEditMode();
}

void ShowStoredOutline(ObjectRef object) {
    const EnvelopeEditState* const state = EditState();
    const std::optional<Envelope> envelope = EnvelopeOf(object);
    if (!state || state->object != object || !envelope) return host->EndObjectEdit(object, true);
    host->BeginObjectEdit(object);
    ShowOutline(*state, envelope->outline);
}

} // namespace envelope
