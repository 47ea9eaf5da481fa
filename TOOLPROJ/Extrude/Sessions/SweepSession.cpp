#include "TOOLPROJ/Extrude/Sessions/SweepSession.h"

#include "TOOLPROJ/Extrude/Conversion/Drawn.h"
#include "TOOLPROJ/Extrude/Conversion/NewObject.h"
#include "TOOLPROJ/Extrude/Conversion/Outlines.h"
#include "TOOLPROJ/Extrude/Drawing/View.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Record/Building.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"
#include "TOOLPROJ/Extrude/Sessions/Pointer.h"
#include "TOOLPROJ/Extrude/Sessions/SweepAxis.h"
#include "TOOLPROJ/Extrude/Sessions/Undo.h"

namespace extrude {
namespace {
constexpr int32_t kAxisCursor = 270;
constexpr Fixed kAxisReach = 5 * kFixedOne, kAxisWidth = 3 * kFixedOne;

struct SweepSessionData {
    ObjectRef source, selected;
    RevolutionParameters revolution;
    SweepAxis axis;
    Matrix4 orientation;
};

SweepSessionData& DataOf(ListenerRef session) {
    return As<SweepSessionData>(host->GetListenerData(session));
}

void TogglePreview(const SweepSessionData& session) {
    const FeedbackDrawing drawing(session.source);
    const ViewDrawProcs& procs = ViewProcedures();
    const FixedRect line = DoublesToFixedRect(session.axis.Line());
    const ZVFixedPoint ends[] = {{line.top, line.left}, {line.bottom, line.right}};
    UsePenColor({0x7f7f, 0, 0xffff});
    procs.SetViewPenSize(kAxisWidth, kAxisWidth);
    procs.DrawViewPolygon(kDrawFrameAndFill, ends, 2);

    Contour outline = ProfileOf(session.source);
    for (ZVFixedPoint& point : outline) {
        Fixed& across = session.axis.isVertical ? point.h : point.v;
        across = ToFixed(2 * session.axis.place - ToPoints(across));
    }
    procs.SetViewPenSize(kFixedOne, kFixedOne);
    procs.DrawViewPolygon(kDrawFrame, outline.data(), int16_t(outline.size()));
}

bool IsOnAxis(const SweepSessionData& session, ZVFixedPoint point) {
    FixedRect area = DoublesToFixedRect(session.axis.Line());
    host->InsetFixedRect(&area, -kAxisReach, -kAxisReach);
    return host->PointInFixedRect(&point, &area);
}

bool AdjustCursor(const SweepSessionData& session, ZVFixedPoint point) {
    const bool isOnAxis = IsOnAxis(session, point);
    host->SetModuleCursor(isOnAxis ? moduleInstance : hostGlobals->hostInstance, kAxisCursor);
    if (isOnAxis) host->ShowHelpText(LoadResString(kTextDragAxis), kToolPrompt);
    return isOnAxis;
}

void DragAxis(SweepSessionData& session) {
    FollowPointer(session.source, [&](ZVFixedPoint point) {
        TogglePreview(session);
        session.axis.Follow({ToPoints(point.h), ToPoints(point.v)});
        TogglePreview(session);
    });
}

// Answers what it held; the source is the caller's then.
SweepSessionData Close(ListenerRef listener) {
    const SweepSessionData session = DataOf(listener);
    TogglePreview(session);
    host->StopTracker(listener);
    host->DisposeListener(listener);
    SetValueOf(kSweepIsOpenVariable, 0);
    host->ShowHelpText("", kToolPrompt);
    ShowObjectInPalette(kNoObject);
    return session;
}

void Abandon(ListenerRef listener) {
    host->DisposeObject(Close(listener).source);
}

Status MakeSolid(SweepSessionData session, OwnedObject& made) {
    Contour outline;
    if (const Status status = ObjToPolyPoints(session.source, outline)) return status;
    session.revolution.axis = session.axis.isVertical ? kVerticalAxis : 0;
    session.revolution.axisDistance = session.axis.Distance();
    Solid solid = BuildRecordFromPoints(outline, session.revolution);
    solid.header.view.orientation = session.orientation;
    solid.header.view.size = session.axis.SolidSize();
    const FixedRect frame = DoublesToFixedRect(session.axis.Whole());
    ResetView(solid.header.view, &frame);
    FitToSweep(solid.header.view, {}, session.revolution);
    if (const Status status = CreateExtrudedObject(solid, session.source, made)) return status;
    ExtrudeParameters parameters = moduleState.parameters;
    parameters.style = session.revolution.isFullCircle ? kCircular : kSweep;
    parameters.SetObjectColor(ColorForSolid(session.source));
    WriteParameters(made.Get(), parameters);
    return kNoError;
}

uint8_t SweepSessionHandler(ListenerRef listener, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgTrackerMouseDown:
        if (IsOnAxis(DataOf(listener), As<TrackerPoint>(params).point)) DragAxis(DataOf(listener));
        return 1;
    case kMsgTrackerAdjustCursor:
        return AdjustCursor(DataOf(listener), As<TrackerPoint>(params).point);
    case kMsgTrackerRedraw:
        TogglePreview(DataOf(listener));
        return 1;
    case kMsgTrackerToolChanged:
        if (!IsLookingTool(host->GetToolRecord(As<ToolSelection>(params).tool)->code)) Abandon(listener);
        return 1;
    case kMsgTrackerKey:
        if (const auto& key = As<TrackerKey>(params); key.code != kCodeReturn && key.code != kCodeEnter)
            return IsSwallowed(key);
        [[fallthrough]];
    case kMsgTrackerDoubleClick:
    case kMsgTrackerEnd:
        FinishSweep(listener);
        return 1;
    }
    return 0;
}

int32_t SweepUndoCallback(UndoRef step, UndoAction action, void*) {
    if (action != kUndoStep) return 0;
    const ListenerRef session = As<ListenerRef>(host->GetUndoStepData(step));
    if (ValueOf(kSweepIsOpenVariable) && host->IsTrackerRunning(session)) Abandon(session);
    return 0;
}
} // namespace

Status StartSweepSession(ObjectRef source, const RevolutionParameters& revolution, const Matrix4& orientation,
                         ObjectRef selected, ListenerRef* session) {
    OwnedObject owned(source);
    if (Contour outline; const Status status = ObjToPolyPoints(source, outline)) return status;
    *session = host->NewTracker(SweepSessionHandler, sizeof(SweepSessionData));
    if (!*session) return kOutOfMemory;
    host->DeselectAll();
    const SweepAxis axis = SweepAxis::At(FixedRectToDoubles(FrameOf(source)),
                                         revolution.axis == kVerticalAxis, revolution.axisDistance);
    DataOf(*session) = {owned.Release(), selected, revolution, axis, orientation};
    SetValueOf(kSweepIsOpenVariable, 1);
    host->StartTracker(*session);
    TogglePreview(DataOf(*session));
    ShowObjectInPalette(source);
    return kNoError;
}

Status RegisterSweepUndo(ListenerRef session) {
    UndoableChange change(LoadResString(kTextUndoExtrude), "");
    if (change.Refusal()) return change.Refusal();
    UndoRef step;
    if (const Status status = host->NewUndoStep(&step, SweepUndoCallback, sizeof session, kToolCodeExtrude))
        return status;
    As<ListenerRef>(host->GetUndoStepData(step)) = session;
    return change.End(host->CommitUndoStep(step, kNoError));
}

void FinishSweep(ListenerRef listener) {
    host->AddToSelection(DataOf(listener).selected); // as undo will have it again
    UndoableChange change = ChangeNamed(kTextUndoEndSweep);
    if (change.Refusal()) return;
    const SweepSessionData session = Close(listener);
    const OwnedObject source(session.source);
    OwnedObject made;
    Status status = MakeSolid(session, made);
    if (status == kNoError) status = PutInPlaceOf(session.selected, std::move(made));
    host->ReportError(change.End(status), LoadResString(kTextApplyAction), LoadResString(kTextNoMemory));
}
} // namespace extrude
