// The toolbox and the running trackers, for the host's own code.
#pragma once

#include "Core/API/Tools.h"

#include <string>
#include <vector>

// The host's own tools. Who serves one gives it a handler as the tables are built.
constexpr OwnerCode kArrow = FourCC("ARRW");
constexpr OwnerCode kTextTool = FourCC("TEXT");
constexpr OwnerCode kPolygonTool = FourCC("BEZI");
void ServeTool(OwnerCode code, ListenerProc procedure);

constexpr OwnerCode kPaintTool = FourCC("pntg"); // a kind of tool

// Called when a tool has been chosen, and before another one takes its place.
void FollowToolChoice(void (*follow)(bool isChosen));

struct ToolboxEntry {
    ListenerRef tool;
    OwnerCode group;       // 0 for none
    std::string groupName; // the host's own groups have none
};
std::vector<ToolboxEntry> ToolboxTools();

// What the toolbox shows: all tools, but of a module's group only the one that was chosen last. They stand
// together by the groups of the host that hold them, 0 for none.
struct ShownTool {
    ListenerRef tool;
    OwnerCode section;
};
std::vector<ShownTool> ShownTools();

// Those of the current document, the newest first.
std::vector<ListenerRef> RunningTrackers();

// An event for them until one takes it, and for all of them.
bool OfferToTrackers(uint32_t event, void* params);
void TellTrackers(uint32_t event, void* params);

// Operations that modules get too: Core/API/Tools.h tells what they do.
ToolHeader* GetToolRecord(ListenerRef tool);
void AddToolToGroup(ListenerRef group, ListenerRef tool);
ListenerRef FindToolboxTool(OwnerCode code);
ListenerRef GetCurrentTool();
bool IsToolOfKind(ListenerRef tool, OwnerCode kind);
void SelectTool(ListenerRef tool);
void LeaveToolMode();
void CompleteToolAction();
void BeginNumericEntry(NumericEntryRecord* record);
void EndNumericEntry(NumericEntryRecord* record);
