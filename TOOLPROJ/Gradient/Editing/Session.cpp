#include "TOOLPROJ/Gradient/Editing/Session.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/ToolRequests.h"
#include "TOOLPROJ/Gradient/Editing/Apply.h"
#include "TOOLPROJ/Gradient/Editing/Editor.h"
#include "TOOLPROJ/Gradient/Editing/StopValues.h"
#include "TOOLPROJ/Gradient/Editing/TransparencyTools.h"

namespace {

constexpr int16_t kCodeBackspace = 0x900, kCodeDelete = 0x902;

std::optional<GradientEditSession> session;

void ShowSelectionAndToolbox() {
    hostGlobals->hostServices->selection->ShowSelectionMarks();
    host->UpdateToolbox();
}

Matrix MatrixToPointer(ObjectRef object) {
    Matrix matrix;
    uint8_t hasAxes;
    host->SetIdentityMatrix(&matrix);
    for (; object != kNoObject; object = host->GetEnclosingGroup(object)) {
        Matrix around;
        if (!host->GetObjectMatrix(object, &around)) continue;
        host->ConcatMatrix(&around, &matrix);
        matrix = around;
    }
    Matrix axes;
    host->GetDrawingAxesMatrix(&hasAxes, &axes);
    if (!hasAxes) return matrix;
    host->ConcatMatrix(&axes, &matrix);
    return axes;
}

bool TakeKey(const TrackerKey& key) {
    const bool removes = key.code == kCodeBackspace || key.code == kCodeDelete;
    if (key.modifiers || (!removes && key.code != kCodeCancel)) return false;
    const ObjectRef object = session->object;
    LeaveGradientEdit();
    if (removes) RemoveTransparency(object);
    return true;
}

// A transparency's handle is the more opaque the darker the colour.
bool TakeDroppedColor(TrackerColorDropParams& drop) {
    if (drop.kind != kFillColor) return false;
    const Point point = session->ToObject(host->ViewToDocumentPoint(drop.viewPoint));
    const GradientHandle handle = HitTestGradientHandles(CurrentHandles(), point, false);
    if (handle == kHandleNone) return false;
    SetGradientHandleValue(session->description, 0,
                           {drop.color, (0xffff - host->ColorToGray(&drop.color)) * 100}, handle);
    ApplyEditedGradient();
    NotifyGradientEdited(session->object);
    return drop.wasTaken = true;
}

void LeaveDocument(const ActiveDocumentParams& documents) {
    const DocumentSuite& suite = *hostGlobals->hostServices->documents;
    suite.SetCurrentDocument(documents.previous);
    EndGradientEdit(true);
    ShowSelectionAndToolbox();
    suite.SetCurrentDocument(documents.active);
}

uint8_t GradientSessionHandler(ListenerRef, void*, uint32_t message, void* params) {
    if (!session) return 0;
    switch (message) {
    case kMsgTrackerMouseDown: // presses are the tools' business
        return 1;
    case kMsgTrackerApplyPaint:
        if (static_cast<const EditorFillParams*>(params)->kind == kFillGradient) return 1;
        [[fallthrough]];
    case kMsgTrackerStop:
    case kMsgTrackerEnd:
    case kMsgTrackerRelease:
        LeaveGradientEdit();
        return 1;
    case kMsgTrackerSelectionChanged:
        if (OnlySelectedObject() == kNoObject) return EndGradientEdit(true);
        StartGradientEdit({}, nullptr);
        return session.has_value();
    case kMsgTrackerKey:
        return TakeKey(*static_cast<const TrackerKey*>(params));
    case kMsgTrackerRedraw:
        RestoreGradientEditor();
        return 1;
    case kMsgTrackerObjectWillDraw:
    case kMsgTrackerObjectDrawn:
        if (*static_cast<const ObjectRef*>(params) != session->object) return 0;
        RefreshGradientEditor(message == kMsgTrackerObjectDrawn);
        return 1;
    case kMsgTrackerColorDrop:
        return params && TakeDroppedColor(*static_cast<TrackerColorDropParams*>(params));
    case kNotifyActiveDocumentChanged:
        LeaveDocument(*static_cast<const ActiveDocumentParams*>(params));
        return 1;
    case kNotifyDocumentClosing:
        return host->IsTrackerRunning(session->tracker) && EndGradientEdit(true);
    }
    return 0;
}

bool OpenGradientEditSession(ObjectRef object, const GradientDescription& description) {
    EndGradientEdit(false);
    if (host->IsObjectEditLocked(object)) return false;
    const ListenerRef tracker = host->NewTracker(GradientSessionHandler, 0);
    if (!tracker) return false;
    if (!host->SubscribeListener(kNotifyActiveDocumentChanged, tracker) ||
        !host->SubscribeListener(kNotifyDocumentClosing, tracker)) {
        host->DisposeListener(tracker);
        return false;
    }
    session = {object, tracker, MatrixToPointer(object), description, {}};
    host->DeselectAll();
    host->StartTracker(tracker);
    host->PrepareObjectForEditing(object);
    RefreshGradientEditor(true);
    return true;
}

GradientDescription DescribeForCurrentTool(ObjectRef object) {
    const int32_t toolKind = GetTransparencyToolKind();
    if (toolKind == kGradientNone)
        if (const std::optional<GradientDescription> colors = DescribeObjectColors(object)) return *colors;
    GradientDescription mask;
    GetDefaultGradientRecord(object, &mask, true);
    if (toolKind != kGradientNone && mask.kind != kGradientNone && mask.kind != toolKind &&
        !host->IsObjectEditLocked(object)) {
        mask.kind = toolKind;
        if (IsBoxKind(toolKind)) OrderCorners(mask.firstPercent, mask.secondPercent);
        ApplyGradient(object, &mask);
    }
    return mask;
}

} // namespace

GradientEditSession* CurrentSession() {
    return session ? &*session : nullptr;
}

ObjectRef GetCurrentGradientObject() {
    return session ? session->object : kNoObject;
}

void StartGradientEdit(ObjectRef object, const GradientDescription* description) {
    if (!object) object = OnlySelectedObject();
    const bool isOpen =
        object != kNoObject &&
        OpenGradientEditSession(object, description && description->isColor ? *description
                                                                            : DescribeForCurrentTool(object));
    if (!isOpen) ShowSelectionAndToolbox();
}

bool EndGradientEdit(int32_t keepsSelection) {
    if (!session) return true;
    RefreshGradientEditor(false);
    const ObjectRef object = session->object;
    const ListenerRef tracker = session->tracker;
    session.reset();
    host->StopTracker(tracker);
    host->DisposeListener(tracker);
    host->InvalidateObject(object, true);
    if (!keepsSelection) SelectAlone(object);
    return true;
}

void LeaveGradientEdit() {
    EndGradientEdit(false);
    ShowSelectionAndToolbox();
}

void ApplyEditedGradient() {
    ApplyGradient(session->object, &session->description);
    RefreshGradientEditor(true);
}

void EnterGradientEditing(ObjectRef object) {
    if (object == kNoObject) return;
    hostGlobals->hostServices->selection->ShowSelectionMarks();
    host->SelectTool(host->FindToolboxTool(kVectorGradientTool));
    host->UpdateToolbox();
    NotifyGradientEdited(object);
}

void NotifyGradientEdited(ObjectRef object) {
    host->SendNotification(kNotifyGradientEdited, &object);
}
