#include "TOOLPROJ/brushwork/Frame/Tools.h"

#include "TOOLPROJ/brushwork/Select/Commands.h"

#include <algorithm>
#include <cctype>
#include <utility>

namespace {
// In the order of the toolbox.
const PaintTool* const kTools[] = {&kWand,          &kRectangleMarquee,
                                   &kOvalMarquee,   &kRowMarquee,
                                   &kColumnMarquee, &kLasso,
                                   &kRemoteMover,   &kPencil,
                                   &kEraser,        &kMarker,
                                   &kPaintbrush,    &kAirbrush,
                                   &kNeon,          &kBucket,
                                   &kBlend,         &kBlur,
                                   &kSharpen,       &kRubberStamp,
                                   &kSmudge,        &kDodge,
                                   &kBurn,          &kSponge};
// These share one place of the toolbox.
const PaintTool* const kMarquees[] = {&kRectangleMarquee, &kOvalMarquee, &kRowMarquee, &kColumnMarquee};

Status AddToolToList(ListenerRef tool) {
    PaintModuleData& module = ModuleData();
    const Status status = host->ResizeBlock(&module.toolList, (module.toolCount + 1) * int64_t(sizeof tool));
    if (!status) module.toolList[module.toolCount++] = tool;
    return status;
}

void SetToolShortcutKey(ListenerRef tool, char letter) {
    if (const AcquiredUtils utils; utils) utils->SetPaintToolShortcut(tool, letter);
}

// A tool that the host refuses is left out, and is no failure.
Status RegisterTool(const PaintTool& row, ListenerRef group, int32_t placeInGroup) {
    const MenuRef modes = row.modes ? host->LoadMenuResource(moduleInstance, row.resource, 0) : MenuRef();
    if (row.modes && !modes) return kOutOfMemory;
    PropertyListRangeRef propertyList;
    if (!row.Has(kHasNoPropertyList)) propertyList = host->RegisterPiplRange(toolIndex, row.id, row.id);
    ListenerRef tool;
    if (propertyList || row.Has(kHasNoPropertyList))
        tool = host->NewPaintTool(toolIndex, row.code, row.id, row.handler, row.dataSize);
    if (!tool) {
        if (modes) host->DisposeMenu(modes);
        return kNoError;
    }
    if (placeInGroup) {
        host->SetToolGroupMember(tool, placeInGroup);
        host->SelectToolInGroup(tool);
    }
    host->AddToolToGroup(group, tool);

    PaintToolData& data = ToolData(tool);
    data.flags[1] = row.options != nullptr;
    data.resourceId = placeInGroup ? row.id : row.resource;
    data.value = row.resource;
    data.propertyList = propertyList;
    data.modesMenu = modes ? host->GetMenuItem(modes, 1) : MenuRef();
    data.options = row.options ? ReadToolSettings(row.SettingsId(), *row.options) : PaintToolOptions{};
    AddToolToList(tool);
    SetToolShortcutKey(tool, row.shortcut);
    SetToolShortcutKey(tool, char(std::toupper(row.shortcut)));
    return kNoError;
}

Status RegisterTools() {
    const ListenerRef group = host->FindToolGroup(FourCC("bitm"));
    if (!group) return kNotAvailable;
    const ListenerRef marquees =
        host->NewToolGroup(kRectangleMarquee.code, LoadResString(kRectangleMarquee.texts.title));
    if (marquees && !host->AddSubgroup(group, marquees)) return 1;
    int32_t marqueeCount = 0;
    for (const PaintTool* row : kTools) {
        const bool isMarquee = std::ranges::count(kMarquees, row) > 0;
        if (isMarquee && !marquees) continue;
        if (const Status status =
                RegisterTool(*row, isMarquee ? marquees : group, isMarquee ? ++marqueeCount : 0))
            return status;
    }
    return kNoError;
}
} // namespace

const PaintTool& PaintToolData::Row() const {
    return **std::ranges::find(kTools, code, &PaintTool::code);
}

Status RegisterPaintTools() {
    constexpr int32_t kLoadTheTools = 18038;
    Status status = InstallSelectionCommands();
    if (!status) {
        const PaintCursor preferred = host->GetPaintCursorPreference();
        const bool isKnown = preferred >= kPaintCursorTool && preferred <= kPaintCursorBrush;
        ModuleData().paintCursorKind = isKnown ? preferred : kPaintCursorTool;
        status = RegisterTools();
        host->ReportError(status, LoadResString(kLoadTheTools), nullptr);
    }
    host->GetToolEntry(toolIndex)->toolFlags |= kToolInstalled;
    return status;
}

void SavePaintToolOptions() {
    PaintModuleData& module = ModuleData();
    for (int32_t i = 0; module.toolList && i < module.toolCount; ++i)
        host->SendToolMessage(module.toolList[i], kMsgPaintToolSaveOptions, nullptr);
    host->DisposeBlock(std::exchange(module.toolList, nullptr));
}

void GetPaintToolEntry(PluginEntryRequest& request) {
    for (const PaintTool* row : kTools)
        if (row->entry && row->id == request.propertyListId) request.entry = FARPROC(row->entry);
}
