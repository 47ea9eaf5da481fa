#include "Platform/Host/Ground/Tools/Toolbox.h"

#include "Core/API/ObjectItems.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"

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
    std::string name;  // the host's own have none
    ListenerRef shown; // the tool that stands for a module's group
};

constexpr struct OwnTool {
    OwnerCode code, group;
    const char* name;
} kOwnTools[] = {{kArrow, 0, "Arrow tool"},
                 {kTextTool, FourCC("text"), "Text tool"},
                 {kPolygonTool, FourCC("line"), "Polygon tool"},
                 {FourCC("MAGN"), 0, ""},
                 {FourCC("HAND"), 0, ""}};

constexpr int32_t kNameArea = 1; // of the status line

struct Toolbox {
    std::vector<Tool> tools;   // in the toolbox's order
    std::vector<Group> groups; // the host's own first
    ListenerRef current;

    Toolbox() {
        for (const OwnerCode code : {FourCC("xobj"), FourCC("line"), FourCC("oval"), FourCC("text"),
                                     FourCC("bitm"), FourCC("utl2"), FourCC("ObTs")})
            groups.push_back({NewListener(), {}, code, {}, {}});
        for (const auto& [code, group, name] : kOwnTools) {
            const ListenerRef tool = NewListener();
            ResizeListenerData(tool, sizeof(ToolHeader));
            static_cast<ToolHeader*>(GetListenerData(tool))->code = code;
            const auto around = std::ranges::find(groups, group, &Group::code);
            tools.push_back({tool, around == groups.end() ? ListenerRef() : around->listener, 0, 0});
        }
        current = tools.front().listener;
        ShowHelpText(kOwnTools[0].name, kNameArea);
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
} // namespace

ToolHeader* GetToolRecord(ListenerRef tool) {
    return static_cast<ToolHeader*>(GetListenerData(tool));
}

static ListenerRef AddTool(int16_t toolIndex, OwnerCode code, OwnerCode kind, int32_t resourceId,
                           ListenerProc procedure, int32_t dataSize) {
    const ListenerRef tool = NewTracker(procedure, std::max(dataSize, int32_t(sizeof(ToolHeader))));
    if (!tool) return {};
    ToolHeader* header = GetToolRecord(tool);
    header->toolIndex = toolIndex;
    header->code = code;
    header->resourceId = int16_t(resourceId);
    State<Toolbox>().tools.push_back({tool, {}, kind, 0});
    return tool;
}

static ListenerRef NewTool(int16_t toolIndex, int32_t resourceId, ListenerProc procedure, int32_t dataSize) {
    const ToolRecord* module = GetToolEntry(toolIndex);
    return module ? AddTool(toolIndex, 0, 0, resourceId, procedure, dataSize) : ListenerRef();
}

static ListenerRef NewPaintTool(int16_t toolIndex, OwnerCode code, int32_t propertyListId,
                                ListenerProc procedure, int32_t dataSize) {
    return AddTool(toolIndex, code, kPaintTool, propertyListId, procedure, dataSize);
}

static ListenerRef FindToolGroup(OwnerCode code) {
    const auto& groups = State<Toolbox>().groups;
    const auto found =
        std::find_if(groups.begin(), groups.end(), [code](const Group& it) { return it.code == code; });
    return found == groups.end() ? ListenerRef() : found->listener;
}

static Status AddToolboxTool(int16_t toolIndex, OwnerCode code, OwnerCode group, int32_t resourceId,
                             int32_t value, ListenerProc procedure) {
    const ListenerRef place = FindToolGroup(group);
    if (!place) return -1;
    const ListenerRef tool = AddTool(toolIndex, code, 0, resourceId, procedure, sizeof(ToolHeader));
    if (!tool) return kOutOfMemory;
    GetToolRecord(tool)->value = value;
    AddToolToGroup(place, tool);
    return kNoError;
}

static ListenerRef NewToolGroup(OwnerCode code, const char* name) {
    const ListenerRef group = NewListener();
    State<Toolbox>().groups.push_back({group, {}, code, name, {}});
    return group;
}

static bool AddSubgroup(ListenerRef parent, ListenerRef group) {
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

static void SetToolGroupMember(ListenerRef tool, int32_t place) {
    Toolbox& toolbox = State<Toolbox>();
    const auto found = toolbox.FindTool(tool);
    if (found != toolbox.tools.end()) found->place = place;
}

static ListenerRef FindTool(auto isWanted) {
    for (const Tool& tool : State<Toolbox>().tools)
        if (isWanted(*GetToolRecord(tool.listener))) return tool.listener;
    return {};
}

ListenerRef FindToolboxTool(OwnerCode code) {
    return FindTool([code](const ToolHeader& header) { return header.code == code; });
}

static ListenerRef FindToolByKind(int32_t objectKind) {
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

static void SelectToolInGroup(ListenerRef tool) {
    Toolbox& toolbox = State<Toolbox>();
    const auto found = toolbox.FindTool(tool);
    if (found == toolbox.tools.end()) return;
    if (const auto group = toolbox.FindGroup(found->group); group != toolbox.groups.end())
        group->shown = tool;
}

// The status line has the name of the chosen tool, and what it waits for.
static void ShowNameAndHelp(ListenerRef tool) {
    for (const int32_t area : {kNameArea, 2, 3}) ShowHelpText("", area);
    const auto own = std::ranges::find(kOwnTools, GetToolRecord(tool)->code, &OwnTool::code);
    if (own != std::end(kOwnTools)) return ShowHelpText(own->name, kNameArea);
    char text[256] = {};
    ToolStatusText status{text, sizeof text, 0};
    if (SendToolMessage(tool, kMsgGetToolStatusText, &status)) ShowHelpText(text, kNameArea);
    SendToolMessage(tool, kMsgToolShowName, nullptr);
    SendToolMessage(tool, kMsgShowToolHelp, nullptr);
}

// Makes a tool the current one and tells it; false when it can't be chosen now.
static bool Choose(ListenerRef tool, ListenerRef before) {
    State<Toolbox>().current = tool;
    ShowNameAndHelp(tool);
    ToolSelection previous{before, 1};
    SendToolMessage(tool, kMsgToolSelect, &previous);
    if (!previous.accepted) return false;
    SelectToolInGroup(tool);
    followChoice(true);
    return true;
}

void SelectTool(ListenerRef tool) {
    Toolbox& toolbox = State<Toolbox>();
    if (toolbox.FindTool(tool) == toolbox.tools.end()) return;
    const ListenerRef before = toolbox.current;
    ToolSelection next{tool, 1};
    followChoice(false);
    SendToolMessage(before, kMsgToolDeselect, &next);
    if (Choose(tool, before) || !(toolbox.current == tool)) return;
    // The tool before goes on, or the arrow when that one is gone or can't be chosen now either.
    const bool isThere = toolbox.FindTool(before) != toolbox.tools.end();
    if (!isThere || !Choose(before, tool)) Choose(FindToolboxTool(kArrow), tool);
}

void LeaveToolMode() {
    SelectTool(FindToolboxTool(kArrow));
}

void CompleteToolAction() {
    if (!hostGlobals->keepsTool) LeaveToolMode();
}

namespace {
// The object specification palette shows the fields; without it there are none.
template <int16_t phase> void TellPalette(NumericEntryRecord* record) {
    record->phase = phase;
    CallTool(FindToolIndex(FourCC("ObjM")), nullptr, kMsgNumericEntry, record);
}
} // namespace

void ServeTool(OwnerCode code, ListenerProc procedure) {
    SetListenerHandler(FindToolboxTool(code), NewHandler(procedure));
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

std::vector<ShownTool> ShownTools() {
    Toolbox& toolbox = State<Toolbox>();
    std::vector<ShownTool> shown;
    const auto isOfModule = [&](auto group) { return group != toolbox.groups.end() && !group->name.empty(); };
    for (const Tool& tool : toolbox.tools) {
        auto group = toolbox.FindGroup(tool.group);
        if (isOfModule(group)) {
            const auto first = std::ranges::find(toolbox.tools, tool.group, &Tool::group);
            if (!(tool.listener == (group->shown ? group->shown : first->listener))) continue;
        }
        while (isOfModule(group)) group = toolbox.FindGroup(group->parent);
        shown.push_back({tool.listener, group == toolbox.groups.end() ? 0 : group->code});
    }
    const auto placeOf = [&](const ShownTool& tool) {
        return tool.section
                   ? std::ranges::find(toolbox.groups, tool.section, &Group::code) - toolbox.groups.begin()
                   : -1;
    };
    std::ranges::stable_sort(shown, {}, placeOf);
    return shown;
}

void ForgetTool(ListenerRef listener) {
    Toolbox& toolbox = State<Toolbox>();
    std::erase_if(toolbox.tools, [listener](const Tool& tool) { return tool.listener == listener; });
    std::erase_if(toolbox.groups, [listener](const Group& group) { return group.listener == listener; });
    for (Group& group : toolbox.groups)
        if (group.shown == listener) group.shown = {};
    if (toolbox.current == listener) toolbox.current = toolbox.tools.front().listener;
}

void BeginNumericEntry(NumericEntryRecord* record) {
    TellPalette<kEntryOpen>(record);
}

void EndNumericEntry(NumericEntryRecord* record) {
    TellPalette<kEntryClose>(record);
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
    procs.SelectToolInGroup = SelectToolInGroup;
    procs.FindToolboxTool = FindToolboxTool;
    procs.FindToolByKind = FindToolByKind;
    procs.GetCurrentTool = GetCurrentTool;
    procs.IsToolOfKind = IsToolOfKind;
    procs.SelectTool = SelectTool;
    procs.LeaveToolMode = LeaveToolMode;
    procs.IsToolSelectQuiet = [] { return false; };
    procs.CompleteToolAction = CompleteToolAction;
    procs.BeginNumericEntry = BeginNumericEntry;
    procs.EndNumericEntry = EndNumericEntry;
    procs.IsContinuousLinking = [] { return hostGlobals->keepsTool != 0; };
    procs.UpdateToolbox = [] {}; // who looks at it sees it as it is then
}
