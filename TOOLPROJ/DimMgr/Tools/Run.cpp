#include "TOOLPROJ/DimMgr/Tools/Run.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/DimMgr/Dialogs/Dialogs.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Tools/Session.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <cstring>
#include <utility>

namespace measure {

namespace {

struct Family {
    int16_t lastTool;
    TextId firstPrompt;
    Outcome (*create)(const Click&);
};
constexpr Family kFamilies[] = {
    {kDimObliqueDatum, kTextClickFirstPoint, CreateLinearDimension},
    {kDimPerpendicular, kTextClickLine, CreateLinearDimension},
    {kDimObjectSide, kTextClickSide, CreateLinearDimension},
    {kDimAngular, kTextClickFirstLine, CreateAngularDimension},
    {kDimDiameter, kTextClickOval, CreateRadialDimension},
    {kDimCentreMark, kTextClickOval, CreateCentreMark},
    {kDimPerimeter, kTextClickObject, CreateMeasureText},
};

int16_t NumberOf(ListenerRef tool) {
    return host->GetToolRecord(tool)->resourceId;
}

const Family& FamilyOf(ListenerRef tool) {
    return *std::ranges::lower_bound(kFamilies, NumberOf(tool), {}, &Family::lastTool);
}

// The module's variables that hold trackers: one for the whole run, and one from its first click on.
constexpr int32_t kRunTracker = 0, kMouseTracker = 3;

ListenerRef TrackerOf(int32_t key) {
    return {host->GetVariableValue(host->FindModuleVariable(kToolCodeMeasure, key))};
}

void StartTracker(int32_t key, ListenerProc procedure) {
    const ListenerRef tracker = host->NewTracker(procedure, 0);
    if (host->StartTracker(tracker))
        host->SetVariableValue(host->FindModuleVariable(kToolCodeMeasure, key), tracker.value);
    else
        host->DisposeListener(tracker);
}

void EndTracker(int32_t key) {
    const ListenerRef tracker = TrackerOf(key);
    if (!tracker) return;
    host->SetVariableValue(host->FindModuleVariable(kToolCodeMeasure, key), 0);
    host->StopTracker(tracker);
    host->DisposeListener(tracker);
}

void EndRun() {
    if (!TrackerOf(kRunTracker)) return;
    EndTracker(kMouseTracker);
    HidePrompt();
    EndTracker(kRunTracker);
    ModuleRecord().currentSubtype = kDimHorizontal;
    Session() = {};
}

// A run of one dimension needs no group.
void Commit(ObjectRef object, bool isAnnounced) {
    const HostServices& services = *hostGlobals->hostServices;
    if (!services.pages->GetObjectLayer(object)) return;
    if (host->GetObjectKind(object) == kObjKindGroup) services.groups->CollapseGroup(object, &object);
    if (object == kNoObject) return;
    host->PrepareForNewObject();
    host->AddToSelection(object);
    host->NotifyObjectChange(object, false);

    UndoableChange change(LoadResString(kTextUndoAdd), LoadResString(kTextRedoAdd));
    if (change.Refusal()) return;
    ToolObjectCreated created{object, {}, 0};
    if (isAnnounced) host->SendToolEvent(kMsgToolObjectCreated, &created);
    change.End(created.object == kNoObject || host->RecordObjectCreation(object) ? kNoError : Status(-1));
}

uint8_t RunEvent(ListenerRef, void*, uint32_t message, void* params);

void StartRun(ListenerRef tool) {
    if (!host->HasActiveDocument() || TrackerOf(kRunTracker)) return;
    Session() = {.tool = tool, .promptText = FamilyOf(tool).firstPrompt};
    StartTracker(kRunTracker, RunEvent);
}

// The host calls back meanwhile, not least when it leaves the tool.
void Finish(bool isToolLeft) {
    static bool isFinishing = false;
    if (isFinishing || !host->HasActiveDocument()) return;
    const ReplacedValue guard(isFinishing, true);
    const ListenerRef tool = Session().tool;
    Commit(Session().object, !isToolLeft);
    EndRun();
    if (isToolLeft) return;
    hostGlobals->hostServices->selection->ShowSelectionMarks();
    host->CompleteToolAction();
    if (tool && host->GetCurrentTool() == tool) StartRun(tool);
}

bool TakeKey(const TrackerKey& key) {
    const bool finishes =
        key.character == kKeyBackspace || key.character == kKeyEscape || key.character == kKeyDelete;
    if (finishes) Finish(false);
    return finishes;
}

uint8_t RunEvent(ListenerRef, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgTrackerAdjustCursor:
        ShowPrompt(host->DocumentToViewPoint(static_cast<TrackerPoint*>(params)->point));
        return 1;
    case kMsgTrackerRedraw:
        DrawPrompt();
        return 1;
    case kMsgTrackerKey:
        return TakeKey(*static_cast<TrackerKey*>(params));
    default:
        return message == kMsgTrackerEnd;
    }
}

void TakeClick(ZVFixedPoint point) {
    constexpr int32_t kTracksNewObject = 3;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    if (!pages.IsLayerEditable(pages.GetCurrentLayer())) {
        MessageBeep(0);
        host->ShowAlert(LoadResString(kTextLocked), LoadResString(kTextOK), "", "");
        return Finish(false);
    }
    HidePrompt();
    host->PrepareForNewObject();
    const ListenerRef tool = Session().tool;
    ModuleRecord().currentSubtype = NumberOf(tool);
    hostGlobals->trackingKind = kTracksNewObject;
    ZVFixedPoint snapped = point;
    host->SnapClickPoint(&snapped);
    host->SetTrackingOrigin(&snapped);
    if (FamilyOf(tool).create({NumberOf(tool), FromFixed(point), FromFixed(snapped)}) == Outcome::kDone)
        Finish(false);
}

uint8_t MouseEvent(ListenerRef, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgTrackerMouseDown:
        TakeClick(static_cast<TrackerPoint*>(params)->point);
        return 1;
    case kMsgTrackerDoubleClick:
    case kMsgTrackerEnd:
        Finish(false);
        return 1;
    default:
        return message == kMsgTrackerKey && TakeKey(*static_cast<TrackerKey*>(params));
    }
}

void GiveStatusText(ListenerRef tool, ToolStatusText& request) {
    const char* const text = LoadResString(kTextStatus + NumberOf(tool));
    if (std::cmp_greater_equal(std::strlen(text), request.size)) return;
    std::strcpy(request.text, text);
    request.written = 1;
}

// A document goes on with the tool that it had a run of.
void FollowDocument(ListenerRef tool) {
    if (!host->HasActiveDocument()) return;
    if (!TrackerOf(kRunTracker)) {
        if (host->GetCurrentTool() == tool) StartRun(tool);
    } else if (host->GetCurrentTool() != Session().tool) {
        host->SelectTool(Session().tool);
        host->UpdateToolbox();
    }
}

uint8_t ToolEvent(ListenerRef tool, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgToolOptions:
        ModuleRecord().currentSubtype = NumberOf(tool);
        RunSettingsDialog(ModuleRecord());
        return 1;
    case kMsgToolMouseDown: // the press goes on to the tracker
        StartRun(tool);
        if (TrackerOf(kRunTracker) && !TrackerOf(kMouseTracker)) StartTracker(kMouseTracker, MouseEvent);
        return 0;
    case kMsgToolSelect:
        StartRun(tool);
        return 1;
    case kMsgToolDeselect:
        Finish(true);
        return 1;
    case kMsgGetToolStatusText:
        GiveStatusText(tool, *static_cast<ToolStatusText*>(params));
        return 1;
    case kMsgShowToolHelp:
        host->ShowHelpText(LoadResString(host->GetToolRecord(tool)->value), kToolPrompt);
        return 1;
    case kMsgToolShowName:
        host->ShowHelpText(LoadResString(host->GetToolRecord(tool)->value), kHelpLine);
        host->ShowHelpText("", kSecondLine);
        return 1;
    case kNotifyActiveDocumentChanged:
        FollowDocument(tool);
        return 1;
    default:
        return message == kMsgHandlerInit;
    }
}

uint8_t DocumentEvent(ListenerRef, void*, uint32_t message, void*) {
    if (message == kNotifyDocumentClosing) EndRun();
    return 0;
}

void AddTool(ListenerRef group, int16_t number) {
    const ListenerRef tool = host->NewTool(toolIndex, number, ToolEvent, sizeof(ToolHeader));
    if (!tool) return;
    ToolHeader& header = *host->GetToolRecord(tool);
    header.flags[1] = 1;
    header.value = kTextHelp + number;
    host->AddToolToGroup(group, tool);
    host->SubscribeListener(kNotifyActiveDocumentChanged, tool);
}

} // namespace

bool InstallTools() {
    const ListenerRef group = host->NewToolGroup(kToolCodeMeasure, LoadResString(kTextGroupName));
    if (!host->AddSubgroup(host->FindToolGroup(FourCC("xobj")), group)) {
        host->DisposeListener(group);
        return false;
    }
    for (int16_t number = kDimHorizontal; number <= kDimPerimeter; ++number) AddTool(group, number);
    for (const int32_t key : {kRunTracker, kMouseTracker}) host->NewModuleVariable(kToolCodeMeasure, key, 0);
    InstallSessions();
    host->SubscribeListener(kNotifyDocumentClosing, host->NewTracker(DocumentEvent, 0));
    return true;
}

} // namespace measure
