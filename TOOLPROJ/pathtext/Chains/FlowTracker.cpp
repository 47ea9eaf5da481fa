// Directing what overflows into another object: a click on the overflow mark, then one on the target.
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/Making.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
enum class Target { kNothing, kRefuses, kTakesFlow, kBarePath };

bool IsChainHead(ObjectRef object) {
    return MembersWith(object).front() == object;
}

Target ClassifyFlowTarget(ZVFixedPoint point, ObjectRef source, ObjectRef& target) {
    target = ObjectAt(point);
    if (IsPathKind(target) && PathTextOf(target) == kNoObject) return Target::kBarePath;
    if (IsPathKind(target)) target = PathTextOf(target);
    if (!IsPathText(target)) return Target::kNothing;
    const bool takes = IsOverflowObject(NextChainObject(source)) && IsChainHead(target) &&
                       MembersWith(source).front() != target;
    return takes ? Target::kTakesFlow : Target::kRefuses;
}

void SetFlowCursor(Target target) {
    constexpr int32_t kFlowCursor = 8564, kFlowIntoCursor = 8565;
    if (target == Target::kRefuses) return SetCursorOf({}, kNoEntryCursor);
    if (target == Target::kBarePath) return SetCursorOf({}, kCrossCursor);
    SetCursorOf(moduleInstance, target == Target::kTakesFlow ? kFlowIntoCursor : kFlowCursor);
}

void DirectFlowToTarget(ZVFixedPoint point, ObjectRef source) {
    ObjectRef target;
    const Target kind = ClassifyFlowTarget(point, source, target);
    if (kind == Target::kNothing || kind == Target::kRefuses || host->IsObjectEditLocked(target)) return;
    const OnExit show(DrawEditHighlight);
    const CurveChange change(kTextUndoFlow);
    RecordChainStateUndo(source);
    if (kind == Target::kBarePath) target = CreatePathTextAt(point, target);
    if (target == kNoObject) return;
    RecordChainStateUndo(target);
    JoinFlowChain(source, target);
    RunRelayoutQueue();
    host->DeselectAll();
    if (kind != Target::kBarePath || !BeginCurveTextEditing(target)) return;
    SelectInChain(TextOf(target).Length(), TextOf(target).Length()); // the view stays where the click was
    RecordEditBegin();
}

void EndFlowTracker(ListenerRef tracker) {
    host->DisposeListener(tracker);
    SetCursorOf(hostGlobals->hostInstance, kHostArrowCursor);
}

uint8_t FlowTrackerProc(ListenerRef tracker, void*, uint32_t message, void* params) {
    if (message == kMsgTrackerMouseDown || message == kMsgTrackerAdjustCursor) {
        const ObjectRef source = *static_cast<const ObjectRef*>(host->GetListenerData(tracker));
        const ZVFixedPoint point = As<TrackerPoint>(params).point;
        if (ObjectRef target; message == kMsgTrackerAdjustCursor) {
            SetFlowCursor(ClassifyFlowTarget(point, source, target));
            return 1;
        }
        EndFlowTracker(tracker);
        if (!FlowChainOf(source).empty()) DirectFlowToTarget(point, source); // undo may have come between
        return 1;
    }
    const bool ends =
        message == kMsgTrackerCancel || message == kMsgTrackerEnd || IsLeavingKey(message, params);
    if (ends) EndFlowTracker(tracker);
    return ends;
}
} // namespace

void StartFlowTracker(ObjectRef source) {
    OwnerCode code = kToolCodePathtext;
    host->SendToolEvent(kMsgTrackerCancel, &code);
    const ListenerRef tracker = host->NewTracker(FlowTrackerProc, sizeof source);
    if (!tracker) return;
    *static_cast<ObjectRef*>(host->GetListenerData(tracker)) = source;
    if (!host->StartTracker(tracker)) host->DisposeListener(tracker);
}

bool ClickOnOverflowMark(ObjectRef object, ZVFixedPoint point) {
    if (!IsPathText(object) || host->IsObjectEditLocked(object) || !IsOnOverflowMark(object, point))
        return false;
    FinishCurveTextEditing();
    host->DeselectAll();
    ChooseTool(kArrowTool);
    StartFlowTracker(object);
    return true;
}

} // namespace pathtext
