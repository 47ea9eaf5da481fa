// What all parts of the module share: its texts, its state, and calls that are put off.
#pragma once

#include "Core/API/TextFlow.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <vector>

namespace textkit {

enum TextId : int32_t {
    kTextLinkTool = 5001,
    kTextObjectTool = 5002,
    kTextTo = 5004,
    kTextFrom = 5005,
    kTextUnlinkTool = 5008,
    kTextToSlide = 5009,
    kTextFromSlide = 5010,
    kTextVerticalTool = 5011,
    kTextShowBars = 5012,
    kTextHideBars = 5013,
    kTextRepelOptions = 5014,
    kTextLinkInfoTool = 5026,
    kTextLinkStatus = 5027,
    kTextUnlinkStatus = 5028,
    kTextLinkInfoStatus = 5029,
    kTextObjectStatus = 5030,
    kTextVerticalStatus = 5031,

    // The text for redo follows each.
    kUndoSlantMargin = 5024,
    kUndoWrapInside = 5100,
    kUndoRepel = 5102,
    kUndoRemoveWrap = 5104,
    kUndoRepelOptions = 5106,
    kUndoTextLink = 5108,
    kUndoTextUnlink = 5110,
    kUndoCreateFlowText = 5112,
    kUndoRemoveFlowText = 5114,

    kActionWrap = 5120,
    kActionSlant = 5121,
    kActionRemoveWrap = 5122,
    kActionStandoffs = 5123,
    kActionContinue = 5124,

    kHelpWrap = 5130,
    kHelpInside = 5131,
    kHelpRepel = 5132,
    kHelpRepelOptions = 5133,
    kHelpSlant = 5134,
    kHelpRemoveWrap = 5135,
};

inline UndoableChange NamedChange(TextId undoText) {
    return {LoadResString(undoText), LoadResString(undoText + 1)};
}

// Objects that wait for one deferred call, each once.
class WaitingObjects {
public:
    void Add(ObjectRef object, ListenerProc procedure, int32_t priority);

    // For the procedure, when the call is due.
    std::vector<ObjectRef> Take(ListenerRef call);

private:
    ListenerRef pending;
};

constexpr int32_t kRepairPriority = 5000, kLayoutPriority = 10000;
constexpr int16_t kDefersLayouts = 2; // textFlowMode

struct ModuleState {
    int16_t textFlowMode = 1;
    WaitingObjects textChanges, chainRepairs, rewraps;

    // While objects are moved: where they began, and how far they went.
    bool flowTrackingEnabled = true;
    bool isMoveStarted = false;
    ZVFixedPoint moveStart{}, moveOffset{};

    // The Text Link tool's last frame.
    ObjectRef lastLinked = kNoObject;
    PageRef lastLinkedPage;
};
extern ModuleState state;

bool FlowBarsShown();
void SetFlowBarsShown(bool areShown);

inline const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}
inline const DocumentSuite& Documents() {
    return *hostGlobals->hostServices->documents;
}

// Of a group, or of kSelection.
std::vector<ObjectRef> MembersOf(ObjectRef group);

// Keeps the objects as they are for undo.
Status KeepObjects(int16_t operation, const std::vector<ObjectRef>& objects);

// Ends whatever tracking runs, and starts one with an object and room for more as its data; 0 on failure.
ListenerRef StartTracking(ListenerProc procedure, const void* data, int32_t size);
void EndTracking(ListenerRef tracker);

// The Wrap menu and the command for flow bars.
void InstallMenus();
void RunMenuCommand(int32_t command);
void UpdateMenuCommand(int32_t command, MenuRef item);
void ShowMenuCommandHelp(int32_t command);

} // namespace textkit
