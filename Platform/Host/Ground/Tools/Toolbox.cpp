#include "Platform/Host/Ground/Tools/Toolbox.h"

#include "Core/API/ObjectItems.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Unbuilt.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {
void (*followChoice)(bool isChosen) = [](bool) {};

struct Tool {
    ListenerRef listener;
    ListenerRef group;
    OwnerCode kind = 0;
    int32_t place = 0; // within a group that is shown as one tool
};
struct Group {
    ListenerRef listener;
    ListenerRef parent;
    OwnerCode code = 0;
    std::string name;
};

struct Toolbox {
    std::vector<Tool> tools;   // in the toolbox's order
    std::vector<Group> groups; // the host's own first
    ListenerRef current;

    Toolbox() {
        for (const OwnerCode code : {FourCC("xobj"), FourCC("line"), FourCC("oval"), FourCC("text"),
                                     FourCC("bitm"), FourCC("utl2"), FourCC("ObTs")})
            groups.push_back({host->NewListener(), {}, code, {}});
        for (const OwnerCode code : {kArrow, kTextTool, kPolygonTool, FourCC("MAGN"), FourCC("HAND")}) {
            const ListenerRef tool = host->NewListener();
            host->ResizeListenerData(tool, sizeof(ToolHeader));
            static_cast<ToolHeader*>(host->GetListenerData(tool))->code = code;
            tools.push_back({tool, {}, 0, 0});
        }
        current = tools.front().listener;
    }

    auto FindTool(ListenerRef tool) {
        return std::find_if(tools.begin(), tools.end(),
                            [tool](const Tool& it) { return it.listener == tool; });
    }
    auto FindGroup(ListenerRef group) {
        return std::find_if(groups.begin(), groups.end(),
                            [group](const Group& it) { return it.listener == group; });
    }
};

ToolHeader* GetToolRecord(ListenerRef tool) {
    return static_cast<ToolHeader*>(host->GetListenerData(tool));
}

ListenerRef AddTool(int16_t toolIndex, OwnerCode code, OwnerCode kind, int32_t resourceId,
                    ListenerProc procedure, int32_t dataSize) {
    const ListenerRef tool = host->NewTracker(procedure, std::max(dataSize, int32_t(sizeof(ToolHeader))));
    if (!tool) return {};
    ToolHeader* header = host->GetToolRecord(tool);
    header->toolIndex = toolIndex;
    header->code = code;
    header->resourceId = int16_t(resourceId);
    State<Toolbox>().tools.push_back({tool, {}, kind, 0});
    return tool;
}

ListenerRef NewTool(int16_t toolIndex, int32_t resourceId, ListenerProc procedure, int32_t dataSize) {
    const ToolRecord* module = host->GetToolEntry(toolIndex);
    return module ? AddTool(toolIndex, 0, 0, resourceId, procedure, dataSize) : ListenerRef();
}

ListenerRef NewPaintTool(int16_t toolIndex, OwnerCode code, int32_t propertyListId, ListenerProc procedure,
                         int32_t dataSize) {
    return AddTool(toolIndex, code, kPaintTool, propertyListId, procedure, dataSize);
}

ListenerRef FindToolGroup(OwnerCode code) {
    const auto& groups = State<Toolbox>().groups;
    const auto found =
        std::find_if(groups.begin(), groups.end(), [code](const Group& it) { return it.code == code; });
    return found == groups.end() ? ListenerRef() : found->listener;
}

Status AddToolboxTool(int16_t toolIndex, OwnerCode code, OwnerCode group, int32_t resourceId, int32_t value,
                      ListenerProc procedure) {
    const ListenerRef place = host->FindToolGroup(group);
    if (!place) return -1;
    const ListenerRef tool = AddTool(toolIndex, code, 0, resourceId, procedure, sizeof(ToolHeader));
    if (!tool) return kOutOfMemory;
    host->GetToolRecord(tool)->value = value;
    host->AddToolToGroup(place, tool);
    return kNoError;
}

ListenerRef NewToolGroup(OwnerCode code, const char* name) {
    const ListenerRef group = host->NewListener();
    State<Toolbox>().groups.push_back({group, {}, code, name});
    return group;
}

bool AddSubgroup(ListenerRef parent, ListenerRef group) {
    Toolbox& toolbox = State<Toolbox>();
    const auto found = toolbox.FindGroup(group);
    if (found == toolbox.groups.end() || toolbox.FindGroup(parent) == toolbox.groups.end()) return false;
    found->parent = parent;
    return true;
}

void AddToolToGroup(ListenerRef group, ListenerRef tool) {
    Toolbox& toolbox = State<Toolbox>();
    const auto found = toolbox.FindTool(tool);
    if (found == toolbox.tools.end() || toolbox.FindGroup(group) == toolbox.groups.end()) return;
    found->group = group;
    std::rotate(found, found + 1, toolbox.tools.end()); // the order of adding is the toolbox's
}

void SetToolGroupMember(ListenerRef tool, int32_t place) {
    Toolbox& toolbox = State<Toolbox>();
    const auto found = toolbox.FindTool(tool);
    if (found != toolbox.tools.end()) found->place = place;
}

ListenerRef FindTool(auto isWanted) {
    for (const Tool& tool : State<Toolbox>().tools)
        if (isWanted(*host->GetToolRecord(tool.listener))) return tool.listener;
    return {};
}

ListenerRef FindToolboxTool(OwnerCode code) {
    return FindTool([code](const ToolHeader& header) { return header.code == code; });
}

ListenerRef FindToolByKind(int32_t objectKind) {
    return FindTool([objectKind](const ToolHeader& header) { return header.objectKind == objectKind; });
}

ListenerRef GetCurrentTool() {
    return State<Toolbox>().current;
}

bool IsToolOfKind(ListenerRef tool, OwnerCode kind) {
    Toolbox& toolbox = State<Toolbox>();
    const auto found = toolbox.FindTool(tool);
    return found != toolbox.tools.end() && found->kind == kind;
}

// Makes a tool the current one and tells it; false when it can't be chosen now.
bool Choose(ListenerRef tool, ListenerRef before) {
    State<Toolbox>().current = tool;
    ToolSelection previous{before, 1};
    host->SendToolMessage(tool, kMsgToolSelect, &previous);
    if (previous.accepted) followChoice(true);
    return previous.accepted;
}

void SelectTool(ListenerRef tool) {
    Toolbox& toolbox = State<Toolbox>();
    if (toolbox.FindTool(tool) == toolbox.tools.end()) return;
    const ListenerRef before = toolbox.current;
    ToolSelection next{tool, 1};
    followChoice(false);
    host->SendToolMessage(before, kMsgToolDeselect, &next);
    if (Choose(tool, before) || !(toolbox.current == tool)) return;
    // The tool before goes on, or the arrow when that one is gone or can't be chosen now either.
    const bool isThere = toolbox.FindTool(before) != toolbox.tools.end();
    if (!isThere || !Choose(before, tool)) Choose(host->FindToolboxTool(kArrow), tool);
}

void LeaveToolMode() {
    host->SelectTool(host->FindToolboxTool(kArrow));
}

void CompleteToolAction() {
    if (!hostGlobals->keepsTool) host->LeaveToolMode();
}

// The object specification palette shows the fields; without it there are none.
template <int16_t phase> void TellPalette(NumericEntryRecord* record) {
    record->phase = phase;
    host->CallTool(host->FindToolIndex(FourCC("ObjM")), nullptr, kMsgNumericEntry, record);
}
} // namespace

void ServeTool(OwnerCode code, ListenerProc procedure) {
    host->SetListenerHandler(host->FindToolboxTool(code), host->NewHandler(procedure));
}

void FollowToolChoice(void (*follow)(bool isChosen)) {
    followChoice = follow;
}

std::vector<ToolboxEntry> ToolboxTools() {
    Toolbox& toolbox = State<Toolbox>();
    std::vector<ToolboxEntry> entries;
    for (const Tool& tool : toolbox.tools) {
        const auto group = toolbox.FindGroup(tool.group);
        if (group == toolbox.groups.end())
            entries.push_back({tool.listener, 0, ""});
        else
            entries.push_back({tool.listener, group->code, group->name});
    }
    return entries;
}

void ForgetTool(ListenerRef listener) {
    Toolbox& toolbox = State<Toolbox>();
    std::erase_if(toolbox.tools, [listener](const Tool& tool) { return tool.listener == listener; });
    std::erase_if(toolbox.groups, [listener](const Group& group) { return group.listener == listener; });
    if (toolbox.current == listener) toolbox.current = toolbox.tools.front().listener;
}

void BuildToolbox(ToolProcs& procs) {
    procs.NewTool = NewTool;
    procs.NewPaintTool = NewPaintTool;
    procs.AddToolboxTool = AddToolboxTool;
    procs.GetToolRecord = GetToolRecord;
    procs.NewToolGroup = NewToolGroup;
    procs.FindToolGroup = FindToolGroup;
    procs.AddSubgroup = AddSubgroup;
    procs.AddToolToGroup = AddToolToGroup;
    procs.SetToolGroupMember = SetToolGroupMember;
    DoesNothing(procs.SelectToolInGroup); // which one a group shows is only a picture
    procs.FindToolboxTool = FindToolboxTool;
    procs.FindToolByKind = FindToolByKind;
    procs.GetCurrentTool = GetCurrentTool;
    procs.IsToolOfKind = IsToolOfKind;
    procs.SelectTool = SelectTool;
    procs.LeaveToolMode = LeaveToolMode;
    procs.IsToolSelectQuiet = [] { return false; };
    procs.CompleteToolAction = CompleteToolAction;
    procs.BeginNumericEntry = TellPalette<kEntryOpen>;
    procs.EndNumericEntry = TellPalette<kEntryClose>;
    procs.IsContinuousLinking = [] { return false; };
    procs.UpdateToolbox = [] {}; // the toolbox has no picture to bring up to date
}
