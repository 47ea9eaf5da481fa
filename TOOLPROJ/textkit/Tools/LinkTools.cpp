// The Text Link and Text Unlink tools.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/textkit/Tools/Tools.h"

namespace textkit {

namespace {

constexpr int32_t kFirstFrameCursor = 2002, kSecondFrameCursor = 2003, kUnlinkCursor = 2005;
constexpr Status kNotLinked = -1;

// Each document has its own: the frame of the first click, -1 before it.
VariableRef LinkToolState() {
    return host->FindModuleVariable(kToolCodeTextkit, 0);
}
ObjectRef PendingFrame() {
    const ObjectRef frame{host->GetVariableValue(LinkToolState())};
    return Pages().GetObjectLayer(frame) ? frame : kNoObject;
}
void SetPendingFrame(ObjectRef frame) {
    host->SetVariableValue(LinkToolState(), frame.value);
}

bool GoesOnFromLast() {
    return host->IsContinuousLinking() && state.lastLinked != kNoObject &&
           state.lastLinkedPage == Pages().GetCurrentPage();
}

void SetLinkCursor() {
    const bool hasFirst = host->HasActiveDocument() && (PendingFrame() != kNoObject || GoesOnFromLast());
    host->SetModuleCursor(moduleInstance, hasFirst ? kSecondFrameCursor : kFirstFrameCursor);
}

// Links the first with each of the others.
bool LinkObjects(const std::vector<ObjectRef>& objects) {
    if (objects.size() < 2) return true;
    if (IsPathText(objects[0])) {
        if (const CurveFlow suite; suite) suite->ContinueCurveFlow(objects[0], objects[1]);
        return true;
    }
    bool areLinked = true;
    for (size_t i = 1; i < objects.size(); i++) areLinked = LinkTwo(objects[0], objects[i]) && areLinked;
    return areLinked;
}

// The head of the object's chain; -1 for what can't be linked, or not with the pending frame.
ObjectRef PickFrame(ObjectRef object, ObjectRef pending) {
    if (IsText(object) && (pending == kNoObject || IsText(pending))) return ChainOf(object).front();
    if (!IsPathText(object) || (pending != kNoObject && !IsPathText(pending))) return kNoObject;
    const CurveFlow suite;
    return suite && suite->IsCurveFlowObject(&object) ? object : kNoObject;
}

void TakeFrame(ObjectRef clicked) {
    const ObjectRef pending = PendingFrame(), frame = PickFrame(clicked, pending);
    SetPendingFrame(kNoObject);
    if (frame == kNoObject || frame == pending || IsFlowLocked(frame)) {
        MessageBeep(0);
    } else if (pending == kNoObject) {
        SetPendingFrame(frame);
        SetLinkCursor();
    } else {
        host->SpinWaitCursor();
        UndoableChange change = NamedChange(kUndoTextLink);
        if (!change.Refusal()) change.End(LinkObjects({pending, frame}) ? kNoError : kNotLinked);
    }
}

void LinkClick(const ToolPointer& pointer) {
    if (!host->HasActiveDocument()) return;
    const ObjectRef clicked = FrameUnder(pointer);
    const bool goesOn = PendingFrame() == kNoObject && GoesOnFromLast();
    ShowLinksWhilePressed(goesOn ? state.lastLinked : clicked, clicked);
    if (goesOn) TakeFrame(state.lastLinked);
    TakeFrame(clicked);
    state.lastLinked = clicked;
    state.lastLinkedPage = Pages().GetCurrentPage();
}

// There must be a frame behind it that can be seen.
bool CanUnlink(ObjectRef object) {
    const auto own = FlowRecordOf(object);
    const auto following = own && own->next ? FlowRecordOf(own->next) : std::nullopt;
    return following && following->next;
}

Status Unlink(ObjectRef object) {
    if (!IsPathText(object)) return UnlinkAfter(object);
    const CurveFlow suite;
    return suite ? suite->SplitCurveFlow(FlowRecordOf(object)->next) : kNoError;
}

void UnlinkClick(const ToolPointer& pointer) {
    if (!host->HasActiveDocument()) return;
    const ObjectRef object = FrameUnder(pointer);
    if (!CanUnlink(object) || IsFlowLocked(object)) {
        MessageBeep(0);
        return;
    }
    UndoableChange change = NamedChange(kUndoTextUnlink);
    if (change.Refusal()) return;
    host->ReportError(change.End(Unlink(object)), LoadResString(kActionContinue), nullptr);
}

} // namespace

void NewLinkToolState() {
    host->NewModuleVariable(kToolCodeTextkit, 0, kNoObject.value);
}

void LinkFrameCommand(const ObjectList& list) {
    std::vector<ObjectRef> objects;
    for (int32_t i = 1; i <= host->CountObjectListItems(&list); i++)
        objects.push_back(host->GetObjectListItem(&list, i));
    TextEditingState editing;
    host->SaveTextEditing(&editing);
    {
        const QuietChange withoutUndo;
        LinkObjects(objects);
    }
    host->RestoreTextEditing(&editing);
}

uint8_t TextLinkTool(ListenerRef, void*, uint32_t event, void* params) {
    switch (event) {
    case kMsgToolAdjustCursor:
    case kMsgToolCursorMoved:
        SetLinkCursor();
        return 1;
    case kMsgToolMouseDown:
        LinkClick(*static_cast<ToolPointer*>(params));
        return 1;
    case kMsgToolSelect:
        state.lastLinked = kNoObject;
        state.lastLinkedPage = {};
        return 1;
    case kMsgToolDeselect:
        SetPendingFrame(kNoObject);
        return 0;
    case kMsgToolKey:
    case kMsgToolRefreshCursor:
        SetLinkCursor();
        return 0;
    case kMsgTrackerKey: {
        const int16_t key = static_cast<TrackerKey*>(params)->character;
        if (key != kKeyEscape && key != kKeyEnter) return 0;
        host->LeaveToolMode();
        return 1;
    }
    default:
        return TellToolName(event, params, kTextLinkTool, kTextLinkStatus);
    }
}

uint8_t TextUnlinkTool(ListenerRef, void*, uint32_t event, void* params) {
    if (event == kMsgToolAdjustCursor || event == kMsgToolCursorMoved)
        host->SetModuleCursor(moduleInstance, kUnlinkCursor);
    else if (event == kMsgToolMouseDown)
        UnlinkClick(*static_cast<ToolPointer*>(params));
    else
        return TellToolName(event, params, kTextUnlinkTool, kTextUnlinkStatus);
    return 1;
}

} // namespace textkit
