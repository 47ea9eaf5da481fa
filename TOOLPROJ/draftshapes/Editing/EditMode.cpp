#include "TOOLPROJ/draftshapes/Editing/EditMode.h"

#include "TOOLPROJ/draftshapes/Editing/Handles.h"
#include "TOOLPROJ/draftshapes/Shapes/Objects.h"
#include "TOOLPROJ/kits/drafting/Feedback.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <utility>

namespace draftshapes {

namespace {

constexpr Fixed kHandleReach = 3 * kFixedOne;

ListenerRef GetEditModeTracker() {
    return {host->GetVariableValue(host->FindModuleVariable(kToolCodeDraftshapes, kEditModeVariable))};
}

void SetEditModeTracker(ListenerRef tracker) {
    host->SetVariableValue(host->FindModuleVariable(kToolCodeDraftshapes, kEditModeVariable), tracker.value);
}

ObjectRef& ObjectOf(ListenerRef tracker) {
    return *static_cast<ObjectRef*>(host->GetListenerData(tracker));
}

// The shape that is edited, as it is now.
struct EditedShape {
    explicit EditedShape(ObjectRef object)
        : object(object), frame(LocalBoundsOf(object)), shape(ShapeOf(object)) {
        host->GetObjectMatrix(object, &matrix);
        if (shape) handles = HandlesOf(*shape, frame);
    }

    ZVFixedPoint ToOwn(ZVFixedPoint point) const {
        host->InverseTransformPoint(&point, &matrix);
        return point;
    }

    const ControlHandle* HandleAt(ZVFixedPoint onPage) const {
        const auto found = std::ranges::find_if(handles, [&](const ControlHandle& handle) {
            return IsNear(handle.handlePoint, ToOwn(onPage), kHandleReach);
        });
        return found == handles.end() ? nullptr : &*found;
    }

    void DrawFeedback() const { DrawShape(*shape, frame, kDrawFrame, false, &matrix); }

    ObjectRef object;
    FixedRect frame;
    Matrix matrix;
    std::optional<TechShapeRecord> shape;
    std::vector<ControlHandle> handles;
};

void DrawMarks(const EditedShape& edited) {
    if (!edited.shape) return;
    const ViewDrawing drawing;
    const ObjectDrawProcs& objects = *hostGlobals->currentView->objectProcs;
    ObjectDrawState state;
    objects.BeginObjectDrawing(edited.object, &state);
    DrawShape(*edited.shape, edited.frame, kDrawFrame);
    for (const ControlHandle& handle : edited.handles) DrawProcs().DrawHandle(handle.handlePoint);
    objects.EndObjectDrawing(kDrawFrame, edited.object, &state);
}

// The data of the step; the record follows.
struct KeptShape {
    ObjectRef object;
    FixedRect frame;
    size_t size;
};

int32_t ExchangeShapes(UndoRef step, UndoAction action, void*) {
    auto& kept = *static_cast<KeptShape*>(host->GetUndoStepData(step));
    const std::span<uint8_t> record = RecordBytesOf(kept.object);
    if ((action != kUndoStep && action != kRedoStep) || record.size() != kept.size) return 0;
    host->NotifyObjectChange(kept.object, true);
    host->ExchangeBytes(record.data(), &kept + 1, int64_t(kept.size));
    const FixedRect frame = std::exchange(kept.frame, LocalBoundsOf(kept.object));
    host->SetObjectFrame(kept.object, &frame);
    host->NotifyObjectChange(kept.object, false);
    return 0;
}

// The step holds the new state, and its first exchange does the work.
void Reshape(ObjectRef object, const TechShapeRecord& shape, const FixedRect& frame) {
    const std::vector<uint8_t> record = shape.Write();
    UndoableChange change(LoadResString(kTextUndoReshape), LoadResString(kTextUndoReshape + 1));
    UndoRef step;
    if (change.Refusal() ||
        host->NewUndoStep(&step, ExchangeShapes, int32_t(sizeof(KeptShape) + record.size()),
                          kToolCodeDraftshapes))
        return;
    auto& kept = *static_cast<KeptShape*>(host->GetUndoStepData(step)) = {object, frame, record.size()};
    host->MoveBytes(record.data(), &kept + 1, int64_t(record.size()));
    const Status status = host->PerformUndoStep(step, kNoError);
    host->ReportObjectOperation(object, kOperationGeometry);
    change.End(status);
}

void DragHandle(EditedShape edited, ZVFixedPoint press) {
    const ControlHandle* const handle = edited.HandleAt(press);
    if (!handle) return;
    const TechShapeRecord before = *edited.shape;
    std::optional<ZVFixedPoint> last;
    {
        const TrackingFeedback feedback(press);
        for (ZVFixedPoint pointer; host->IsMouseStillDown();) {
            host->GetMouseDocumentPosition(&pointer, false);
            if (last && IsNear(pointer, *last, kLeastPointerMove)) continue;
            if (last) edited.DrawFeedback();
            edited.shape = before;
            MoveHandle(*edited.shape, edited.frame, *handle, handle->Clamped(edited.ToOwn(pointer)));
            edited.DrawFeedback();
            last = pointer;
        }
        if (!last) return;
        edited.DrawFeedback();
    }
    const FixedRect frame =
        handle->ChangesBounds() ? FitFrameToShape(*edited.shape, edited.frame) : edited.frame;
    Reshape(edited.object, *edited.shape, frame);
}

uint8_t EditHandler(ListenerRef tracker, void*, uint32_t event, void* params);

void EnterMode(ObjectRef object) {
    host->DeselectAll();
    const ListenerRef tracker = host->NewTracker(EditHandler, sizeof(ObjectRef));
    if (!tracker) return;
    host->BeginObjectEdit(ObjectOf(tracker) = object);
    host->StartTracker(tracker);
    SetEditModeTracker(tracker);
}

void LeaveMode() {
    const ListenerRef tracker = GetEditModeTracker();
    if (!tracker) return;
    const ObjectRef object = ObjectOf(tracker);
    host->StopTracker(tracker);
    host->DisposeListener(tracker);
    SetEditModeTracker({});
    host->EndObjectEdit(object, true);
    hostGlobals->hostServices->selection->SelectObject(object, nullptr, false);
    host->InvalidateObject(object, true);
}

template <UndoAction kEntering> int32_t SwitchMode(UndoRef step, UndoAction action, void*) {
    if (action == kUndoStep || action == kRedoStep) LeaveMode();
    if (action == kEntering) EnterMode(*static_cast<const ObjectRef*>(host->GetUndoStepData(step)));
    return 0;
}

// Beginning and end of the mode are changes that can be undone.
void PerformSwitch(UndoStepProc procedure, ObjectRef object) {
    UndoableChange change(LoadResString(kTextUndoEdit), LoadResString(kTextUndoEdit + 1));
    UndoRef step;
    if (change.Refusal() || host->NewUndoStep(&step, procedure, sizeof object, kToolCodeDraftshapes)) return;
    *static_cast<ObjectRef*>(host->GetUndoStepData(step)) = object;
    change.End(host->PerformUndoStep(step, kNoError));
}

uint8_t EditHandler(ListenerRef tracker, void*, uint32_t event, void* params) {
    const auto* const pointer = static_cast<const TrackerPoint*>(params);
    switch (event) {
    case kMsgTrackerMouseDown:
        DragHandle(EditedShape(ObjectOf(tracker)), pointer->point);
        return 1;
    case kMsgTrackerAdjustCursor:
        host->SetCursorShape(EditedShape(ObjectOf(tracker)).HandleAt(pointer->point) ? kPointCursor
                                                                                     : kArrowCursor);
        return 1;
    case kMsgTrackerDoubleClick:
    case kMsgTrackerEnd:
        PerformSwitch(SwitchMode<kUndoStep>, ObjectOf(tracker));
        return 1;
    case kMsgTrackerRedraw:
        DrawMarks(EditedShape(ObjectOf(tracker)));
        return 1;
    default:
        return 0;
    }
}

} // namespace

bool StartEditMode(ObjectRef object) {
    if (host->GetObjectKind(object) != kObjKindTool || !IsOwnedBy(object, kToolCodeDraftshapes)) return false;
    if (host->HandleHelpMode(LoadResString(kTextEditAction))) return true;
    if (EditedShape(object).handles.empty()) return false;
    PerformSwitch(SwitchMode<kRedoStep>, object);
    return true;
}

} // namespace draftshapes
