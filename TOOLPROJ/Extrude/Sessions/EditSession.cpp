#include "TOOLPROJ/Extrude/Sessions/EditSession.h"

#include "TOOLPROJ/Extrude/Drawing/Render.h"
#include "TOOLPROJ/Extrude/Drawing/View.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/EditDrag.h"
#include "TOOLPROJ/Extrude/Sessions/Pointer.h"
#include "TOOLPROJ/Extrude/Sessions/Undo.h"
#include "TOOLPROJ/kits/handles/Exceptions.h"

#include <algorithm>
#include <set>

namespace extrude {
namespace {
constexpr int32_t kStretchCursor = 268, kTurnCursor = 269;

void DrawAxisLines(const CEditObjectDB& box) {
    constexpr struct {
        size_t face;
        RGBColor color;
    } kAxes[] = {{1, {0x7f7f, 0, 0xffff}}, {3, {0xffff, 0, 0}}, {4, {0, 0x7f7f, 0}}};
    const KeptViewState kept;
    for (const auto& [face, color] : kAxes) {
        const ZVFixedPoint line[] = {box.ProjectCubeCentre(), box.FaceCentre(kCubeFaces[face])};
        UsePenColor(color);
        ViewProcedures().DrawViewPolygon(kDrawFrame, line, 2);
    }
}

void DrawFaceHandles(const CEditObjectDB& box, int32_t editAxis) {
    const ViewDrawProcs& procs = ViewProcedures();
    std::set<std::pair<int16_t, int16_t>> drawn; // two at one place would invert each other away
    for (const CubeFace& face : kCubeFaces) {
        const ZVFixedPoint centre = box.FaceCentre(face);
        const ShortPoint pixel = host->DocumentToViewPoint(centre);
        if (!drawn.emplace(pixel.v, pixel.h).second) continue;
        (face.axis == editAxis ? procs.DrawActiveHandle : procs.DrawHandle)(centre);
    }
}

void ToggleMarks(const EditSessionData& session) {
    const ExtrudedObjectRecord* header = RecordOf(session.object);
    if (!header) return;
    const CEditObjectDB box(*header);
    const FeedbackDrawing drawing(session.object);
    DrawEditFrame(box);
    DrawFaceHandles(box, session.editAxis);
}

// The frame grows until the solid's centre is its own; the solid itself stays in place.
void CentreFrame(ObjectRef object) {
    const ExtrudedObjectRecord* header = RecordOf(object);
    const std::optional<FixedRect> seen = header ? CEditObjectDB(*header).Calc3DObjLongRect() : std::nullopt;
    if (!seen) return;
    constexpr double kMargin = 0.5;
    const Area area = FixedRectToDoubles(*seen);
    const auto [x, y] = header->view.centre;
    const double across = std::max(x - area.left, area.right - x) + kMargin,
                 down = std::max(y - area.top, area.bottom - y) + kMargin;
    const SolidChange change(object);
    const FixedRect frame = DoublesToFixedRect({x - across, y - down, x + across, y + down});
    host->SetObjectFrame(object, &frame);
}

void ExitEditSessionWithUndo(ObjectRef object) {
    UndoableChange change = ChangeNamed(kTextUndoExit);
    if (change.Refusal()) return;
    CommitUndoData(kUndoExit, object);
    ExitEditSession();
    host->ReportObjectOperation(object, kOperationGeometry);
    change.End();
}

void AdjustCursor(ObjectRef object, ZVFixedPoint point) {
    const bool isOnHandle = HitTestEditHandles(object, OnObject(object, point));
    host->SetModuleCursor(moduleInstance, isOnHandle ? kStretchCursor : kTurnCursor);
    host->ShowHelpText(LoadResString(isOnHandle ? kTextStretchPrompt : kTextTurnPrompt), kToolPrompt);
}

void MouseDown(EditSessionData& session, ZVFixedPoint point) {
    UndoableChange change = ChangeNamed(kTextUndoEdit);
    if (change.Refusal() || !CommitUndoData(kUndoOrientation, session.object)) return;
    if (DragEditObject(session, OnObject(session.object, point))) {
        session.hasChanged = true;
        host->ReportObjectOperation(session.object, kOperationGeometry); // smart lines hold on to its frame
        ShowObjectInPalette(session.object);
    }
    change.End();
}

bool ApplyPaint(ObjectRef object, EditorFillParams& paint) {
    UndoableChange change = ChangeNamed(kTextUndoEdit);
    if (change.Refusal() || !CommitUndoData(kUndoParameters, object)) return false;
    const SolidChange redrawn(object);
    const auto set = paint.which == 0 ? host->SetObjectFill : host->SetObjectPen;
    paint.unhandled = !set(object, paint.kind, paint.data, paint.size, paint.name);
    ShowObjectInPalette(object);
    change.End();
    return !paint.unhandled;
}

uint8_t EditSessionHandler(ListenerRef listener, void*, uint32_t message, void* params) {
    // Notifications reach the sessions of all documents.
    if (listener.value != ValueOf(kEditSessionVariable)) return 0;
    EditSessionData& session = *CurrentEditSession();
    switch (message) {
    case kMsgTrackerMouseDown:
        MouseDown(session, As<TrackerPoint>(params).point);
        return 1;
    case kMsgTrackerAdjustCursor:
        AdjustCursor(session.object, As<TrackerPoint>(params).point);
        return 1;
    case kMsgTrackerRedraw:
        if (session.marksAreShown) ToggleMarks(session);
        return 1;
    case kMsgEditorSetFill:
        return ApplyPaint(session.object, As<EditorFillParams>(params));
    case kMsgTrackerKey:
        if (As<TrackerKey>(params).character != kKeyEscape) return IsSwallowed(As<TrackerKey>(params));
        [[fallthrough]];
    case kMsgTrackerDoubleClick:
        ExitEditSessionWithUndo(session.object);
        return 1;
    case kMsgTrackerToolChanged: {
        const OwnerCode tool = host->GetToolRecord(As<ToolSelection>(params).tool)->code;
        if (tool != FourCC("ARRW") && !IsLookingTool(tool)) ExitEditSessionWithUndo(session.object);
        return 1;
    }
    case kMsgTrackerEnd:
    case kMsgTrackerLeave:
    case kNotifyDocumentChecked:
        ExitEditSessionWithUndo(session.object);
        break;
    }
    return 0;
}

void ApplyRotation(ObjectRef object, const Matrix4& rotation, bool composes) {
    if (!RecordOf(object) || host->IsObjectEditLocked(object)) return;
    UndoableChange change = ChangeNamed(kTextUndoEdit);
    if (change.Refusal()) throw zv::ZvException(change.Refusal());
    if (!HasEditDatabase(object) && !(CommitUndoData(kUndoEnter, object) && EnterEditSession(object))) return;
    CommitUndoData(kUndoOrientation, object);
    {
        const SolidChange redrawn(object);
        CViewTransforms& view = RecordOf(object)->view;
        view.orientation = composes ? MultiplyMatrix(view.orientation, rotation) : rotation;
        view.RebuildTransforms();
        FitFrameToSolid(object);
    }
    host->ReportObjectOperation(object, kOperationGeometry);
    if (EditSessionData* session = CurrentEditSession()) session->hasChanged = true;
    ShowObjectInPalette(object);
    if (const Status status = change.End()) throw zv::ZvException(status);
}
} // namespace

EditSessionData* CurrentEditSession() {
    const ListenerRef listener{ValueOf(kEditSessionVariable)};
    return listener ? static_cast<EditSessionData*>(host->GetListenerData(listener)) : nullptr;
}

bool HasEditDatabase(ObjectRef object) {
    const EditSessionData* session = CurrentEditSession();
    return session && session->object == object;
}

bool EnterEditSession(ObjectRef object) {
    if (HasEditDatabase(object)) return false;
    host->SendToolEvent(kMsgTrackerEnd, nullptr);
    host->DeselectAll();
    const ListenerRef listener = host->NewTracker(EditSessionHandler, sizeof(EditSessionData));
    if (!listener) return true;
    auto& session = As<EditSessionData>(host->GetListenerData(listener));
    session = {object, 2, false, false};
    SetValueOf(kEditSessionVariable, listener.value);
    host->SubscribeListener(kNotifyDocumentChecked, listener);
    host->StartTracker(listener);
    host->InvalidateObject(object, true);
    ShowObjectInPalette(object);
    ShowEditMarks(session, true);
    return true;
}

void EnterEditSessionWithUndo(ObjectRef object) {
    UndoableChange change = ChangeNamed(kTextUndoEnter);
    if (!change.Refusal() && CommitUndoData(kUndoEnter, object) && EnterEditSession(object)) change.End();
}

void ExitEditSession() {
    EditSessionData* session = CurrentEditSession();
    if (!session) return;
    ShowEditMarks(*session, false);
    const EditSessionData last = *session;
    const ListenerRef listener{ValueOf(kEditSessionVariable)};
    SetValueOf(kEditSessionVariable, 0);
    host->StopTracker(listener);
    host->DisposeListener(listener);
    host->ShowHelpText("", kToolPrompt);
    ShowObjectInPalette(kNoObject);
    if (last.hasChanged) CentreFrame(last.object);
    host->InvalidateObject(last.object, true);
    host->AddToSelection(last.object);
}

void DrawEditFrame(const CEditObjectDB& box) {
    ViewCanvas canvas;
    box.RenderTheObject(canvas);
    DrawAxisLines(box);
}

void ShowEditMarks(EditSessionData& session, bool areShown) {
    if (std::exchange(session.marksAreShown, areShown) != areShown) ToggleMarks(session);
}

SolidChange::SolidChange(ObjectRef object)
    : object(object), hadMarks(HasEditDatabase(object) && CurrentEditSession()->marksAreShown) {
    if (hadMarks) ShowEditMarks(*CurrentEditSession(), false);
    host->NotifyObjectChange(object, true);
}

SolidChange::~SolidChange() {
    host->NotifyObjectChange(object, false);
    if (hadMarks) ShowEditMarks(*CurrentEditSession(), true);
}

int32_t ApplyRotationGuarded(ObjectRef object, const Matrix4& rotation, bool composes) try {
    ApplyRotation(object, rotation, composes);
    return 0;
} catch (const zv::ZvException& failure) {
    return failure.errorCode;
}
} // namespace extrude
