#include "TOOLPROJ/Gradient/Editing/VectorTool.h"

#include "Core/API/ObjectPass.h"
#include "TOOLPROJ/Gradient/Drawing/Placement.h"
#include "TOOLPROJ/Gradient/Editing/Apply.h"
#include "TOOLPROJ/Gradient/Editing/Editor.h"
#include "TOOLPROJ/Gradient/Editing/StopValues.h"
#include "TOOLPROJ/Gradient/Editing/ToolEvents.h"
#include "TOOLPROJ/Gradient/Texts.h"
#include "TOOLPROJ/kits/owners/Undo.h"

namespace {

constexpr int32_t kToolPicture = 1495;
constexpr int16_t kGeometryIsStale = 3; // GetFillBoxState

HandlerRef passHandler; // while the host walks the objects

int32_t KindOf(AttributeRef paint) {
    const std::optional<Gradient> gradient = Gradient::Of(paint);
    return gradient ? (*gradient)->kind : -1;
}

int32_t EnterSessionUndoHandler(UndoRef step, UndoAction action, void*) {
    // Not the newest tracker, which may be another tool's by now.
    if (action == kUndoStep && CurrentSession()) LeaveGradientEdit();
    if (action != kRedoStep) return 0;
    const ObjectRef object = *static_cast<ObjectRef*>(host->GetUndoStepData(step));
    SelectAlone(object);
    EnterGradientEditing(object);
    return 0;
}

void EnterGradientEditSession(ObjectRef object) {
    if (!object) object = OnlySelectedObject();
    if (object == kNoObject) return;
    if (host->IsEditingBlocked()) return ShowFailure(kTextCannotChange);
    const std::optional<GradientDescription> description = DescribeObjectColors(object);
    if (!description) return;
    StartGradientEdit(object, &*description);
    if (!CurrentSession()) return;

    UndoableChange change(LoadResString(kTextUndoEnterSession), LoadResString(kTextRedoEnterSession));
    UndoRef step;
    if (change.Refusal() ||
        host->NewUndoStep(&step, EnterSessionUndoHandler, sizeof object, kToolCodeGradient))
        return;
    *static_cast<ObjectRef*>(host->GetUndoStepData(step)) = object;
    change.End(host->CommitUndoStep(step, kNoError));
}

void Press(ZVFixedPoint point) {
    const int32_t selected = host->CountMembers(kSelection);
    if (selected == 1 && !CurrentSession() &&
        host->GetFillKind(host->GetObjectFill(OnlySelectedObject())) == kFillGradient)
        return StartGradientEdit({}, nullptr);
    if (selected > 1 || (selected == 1 && !CurrentSession()))
        DragNewGradient(point);
    else if (!CurrentSession())
        EditObjectAt(point);
    if (selected > 1 || !PressGradientEditor(point)) LeaveGradientEdit();
}

bool EditColorAtPoint(const ToolPointer& pointer) {
    const std::optional<ClickedValue> clicked = FindClickedValue(pointer.point);
    if (!clicked || !CurrentSession()->description.isColor) return false;
    GradientEditSession& session = *CurrentSession();
    ColorSpec color = GradientColorAt(session.description, clicked->position, clicked->handle);
    host->SetCursorShape(kArrowCursor);
    const POINT place = ScreenPointOf(pointer.viewPoint);
    if (!host->RunColorPopup(place.x, place.y, &color) || clicked->position > 1) return true;
    SetGradientHandleValue(session.description, clicked->position, {color, 0}, clicked->handle);
    ApplyEditedGradient();
    NotifyGradientEdited(session.object);
    return true;
}

// Where a gradient lies on an object that was resized is stored for its new size.
void ProcessObjectGradients(ObjectRef object) {
    if (!object || object == kNoObject) return;
    for (int32_t i = 0; i < host->CountMembers(object); ++i)
        ProcessObjectGradients(host->GetMember(object, i));
    for (const bool isPen : {false, true}) {
        const AttributeRef paint = PaintOf(object, isPen);
        if (host->GetFillBoxState(host->GetFillKind(paint), paint, object) != kGeometryIsStale) continue;
        const BoxGeometry geometry = GeometryOfBounds(PaintBoundsOf(object, isPen), FillBoundsOf(object));
        (isPen ? host->SetPenBoxGeometry : host->SetFillBoxGeometry)(object, &geometry);
    }
}

uint8_t VectorGradientToolHandler(ListenerRef tool, void* auxData, uint32_t message, void* params);

void EndObjectPass() {
    if (passHandler) host->DisposeHandler(std::exchange(passHandler, {}));
}

void RegisterObjectPassHandler(ObjectPassParams& pass) {
    EndObjectPass();
    passHandler = host->NewHandler(VectorGradientToolHandler);
    const int32_t count =
        pass.entries ? host->GetBlockSize(pass.entries) / int32_t(sizeof(ObjectPassEntry)) : 0;
    if (host->ResizeBlock(&pass.entries, int64_t(sizeof(ObjectPassEntry)) * (count + 1)) == kNoError)
        pass.entries[count] = {{}, passHandler, 0};
}

uint8_t VectorGradientToolHandler(ListenerRef, void* auxData, uint32_t message, void* params) {
    switch (message) {
    case kMsgToolMouseDown:
        Press(static_cast<const ToolPointer*>(params)->point);
        return 1;
    case kMsgToolSelect: {
        const bool suits = CanUseGradientToolOnSelection();
        AnswerToolSelection(*static_cast<ToolSelection*>(params), suits);
        if (suits) EnterGradientEditSession(auxData ? *static_cast<ObjectRef*>(auxData) : ObjectRef{});
        return 1;
    }
    case kMsgToolDeselect:
        return EndGradientEdit(false);
    case kMsgToolContextClick:
        return EditColorAtPoint(*static_cast<const ToolPointer*>(params));
    case kNotifyObjectPassBegin:
        RegisterObjectPassHandler(*static_cast<ObjectPassParams*>(params));
        return 1;
    case kNotifyObjectPassEnd:
        EndObjectPass();
        return 1;
    case kNotifyObjectPassObject:
        ProcessObjectGradients(*static_cast<const ObjectRef*>(params));
        return 1;
    }
    return HandleCommonToolEvent(message, params, LoadResString(kTextVectorTool),
                                 LoadResString(kTextVectorToolHelp));
}

} // namespace

void AddVectorGradientTool() {
    host->AddToolboxTool(toolIndex, kVectorGradientTool, FourCC("utl2"), kToolPicture, 1,
                         VectorGradientToolHandler);
    for (const uint32_t notification : {kNotifyObjectPassBegin, kNotifyObjectPassEnd})
        host->SubscribeListener(notification, host->FindToolboxTool(kVectorGradientTool));
}

void ReleaseVectorGradientTool() {
    for (const uint32_t notification : {kNotifyObjectPassBegin, kNotifyObjectPassEnd})
        host->UnsubscribeListener(notification, host->FindToolboxTool(kVectorGradientTool));
    EndObjectPass();
}

bool CanUseGradientToolOnSelection() {
    const int32_t count = host->CountMembers(kSelection);
    for (int32_t i = 0; i < count; ++i) {
        const ObjectRef object = host->GetMember(kSelection, i);
        if (OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kOwnerPaint ||
            KindOf(host->GetObjectFill(object)) == kGradientShape)
            return false;
    }
    return count > 0;
}

bool HasEditableGradient(ObjectRef object) {
    const auto isEditable = [](int32_t kind) { return kind != -1 && kind != kGradientShape; };
    return isEditable(KindOf(host->GetObjectFill(object))) || isEditable(KindOf(host->GetObjectPen(object)));
}
