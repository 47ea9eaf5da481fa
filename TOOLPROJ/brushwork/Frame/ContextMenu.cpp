#include "TOOLPROJ/brushwork/Frame/ContextMenu.h"

#include "TOOLPROJ/brushwork/Brushes/Outline.h"
#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Frame/ContextCommands.h"
#include "TOOLPROJ/brushwork/Frame/ContextMenu.rch"
#include "TOOLPROJ/brushwork/Frame/Pointer.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>

namespace {
using OwnedMenu = Owned<MenuRef, &HostProcs::DisposeMenu>;
using Kind = ContextMenuKind;

constexpr int32_t kBrushMenu = 7001, kNoSelectionMenu = 7006, kSelectionMenu = 7007, kNoBrushMenu = 7011;
constexpr int32_t kModesSubmenu = 7012, kRangesSubmenu = 7013, kSpongeSubmenu = 7014;

// The commands of the submenu of all modes are this plus the item's place.
constexpr int32_t kModeCommands = 200;
// The commands of the two other submenus, and the item of the tool's own menu for each.
constexpr std::pair<int32_t, int16_t> kOwnItems[] = {{218, 1}, {219, 2}, {220, 3}, {222, 1}, {221, 2}};

// These leave a menu alone that doesn't have the command.
void Enable(MenuRef menu, int32_t command, bool enabled) {
    if (const MenuRef item = host->FindMenuItem(menu, command)) host->SetMenuItemEnabled(item, enabled);
}
void Rename(MenuRef menu, int32_t command, int32_t text) {
    if (const MenuRef item = host->FindMenuItem(menu, command))
        host->SetMenuItemText(item, LoadResString(text));
}

void UpdateViewItems(MenuRef menu, const ImageDocInfo* info) {
    constexpr int32_t kShowFatBits = 18063, kHideFatBits = 18064, kShowPreview = 18091, kHidePreview = 18092;
    Enable(menu, kFatBits, info);
    Enable(menu, kTransparencyPreview, info);
    if (!info) return;
    Rename(menu, kFatBits, info->fatBits ? kHideFatBits : kShowFatBits);
    Rename(menu, kTransparencyPreview, info->transparencyPreview ? kHidePreview : kShowPreview);
}

void UpdateClipboardItems(MenuRef menu) {
    for (const int32_t command : {kCut, kCopy})
        if (const MenuRef item = host->FindMenuItem(menu, command))
            host->UpdateCutCopyItem(command == kCut, item);
    for (const int32_t command : {kPaste, kPasteInto})
        if (const MenuRef item = host->FindMenuItem(menu, command)) host->UpdatePasteItem(item);
    // The host names every such item "Paste".
    constexpr int32_t kPasteIntoText = 18089;
    Rename(menu, kPasteInto, kPasteIntoText);
}

void UpdateBrushItems(MenuRef menu, ListenerRef tool) {
    PaintToolBrush current{ModuleData().currentBrush, 0};
    host->SendToolMessage(tool, kMsgPaintSetBrush, &current);
    for (const int32_t command : {kPreviousBrush, kFirstBrush}) Enable(menu, command, current.brush != 1);
    for (const int32_t command : {kNextBrush, kLastBrush})
        Enable(menu, command, current.brush != ModuleData().brushCount);
}

void UpdateAgainItem(MenuRef menu) {
    constexpr int32_t kAgainText = 18090;
    char text[256];
    const bool canRepeat = host->GetAgainText(text, sizeof text);
    if (const MenuRef item = host->FindMenuItem(menu, kAgain))
        host->SetMenuItemText(item, canRepeat ? text : LoadResString(kAgainText).GetResString());
    Enable(menu, kAgain, canRepeat);
}

void UpdateSelectionItems(MenuRef menu, const ImageDocInfo& info) {
    constexpr int32_t kFloatText = 18085, kDefloatText = 18086, kShowEdges = 18087, kHideEdges = 18088;
    const bool hasFilters = host->FindToolIndex(kFilterModuleCode) != -1;
    const bool isBitmap = info.mode == kBitmapMode;
    Enable(menu, kColorRange, hasFilters && !isBitmap && info.mode != kMultichannelMode);
    Enable(menu, kLoadSelection, !info.selectionLocked && info.image->channelCount > info.colorChannelCount);
    Rename(menu, kFloat, info.selectionKind == kSelectionFloating ? kDefloatText : kFloatText);
    Rename(menu, kEdges, info.edgesShown ? kHideEdges : kShowEdges);
    Enable(menu, kFreeform, !isBitmap && !info.selectionLocked);
    Enable(menu, kSaveSelection, !isBitmap);
    Enable(menu, kFeather, hasFilters);
    Enable(menu, kFill, bool(host->FindPluginById(kFillFilterId)));
    Enable(menu, kNewImage, CanMakeNewImage(info));
    UpdateAgainItem(menu);
}

// Leaves the modes of a tool's short menu, up to one, with the separators between them.
void KeepModes(MenuRef submenu, const ModesMenu& own, PaintModeEngine last) {
    for (int32_t position = host->CountMenuItems(submenu); position >= 1; --position) {
        const PaintModeEngine mode = kPaintModes.modes[size_t(position - 1)];
        if (!MapEngineModeToMenuItem(own, mode) || mode > last) host->RemoveMenuItem(submenu, position);
    }
    for (int32_t position = 1; position <= MapEngineModeToMenuItem(own, last); ++position) {
        if (own.modes[size_t(position - 1)] != kNoMode) continue;
        const MenuRef separator = host->CreateMenuItem("-", 0, 0);
        host->DisableMenuItem(separator);
        host->InsertMenuItem(submenu, separator, position);
    }
}

void AdjustModeSubmenu(MenuRef submenu, const PaintTool& row, ImageMode imageMode) {
    const auto enableFrom = [&](int32_t first, bool enabled) {
        for (int32_t position = first; position <= host->CountMenuItems(submenu); ++position)
            host->SetMenuItemEnabled(host->GetMenuItem(submenu, position), enabled);
    };
    switch (row.contextMenu) {
    case Kind::kPaintModes:
        BuildModesMenu(*row.modes, submenu, kNoItem, imageMode);
        return NameFirstMode(submenu, imageMode);
    case Kind::kDimmedModes:
        NameFirstMode(submenu, imageMode);
        return enableFrom(1, false);
    case Kind::kDimmedMenu:
        return host->DisableMenuItem(submenu);
    case Kind::kFilterModes:
        return KeepModes(submenu, *row.modes, kLighten);
    case Kind::kSmudgeModes:
        KeepModes(submenu, *row.modes, kLuminosity);
        return enableFrom(2, false);
    case Kind::kSpongeModes:
        return enableFrom(1, imageMode != kBitmapMode);
    default:
        return;
    }
}

void CheckModeSubmenuItem(MenuRef submenu) {
    const int32_t item = GetBrushPaletteState().popupValue;
    if (item >= 1 && item <= host->CountMenuItems(submenu))
        host->CheckMenuItem(host->GetMenuItem(submenu, item), true);
}

void AddModeSubmenu(MenuRef menu, const PaintTool& row, ImageMode imageMode) {
    const int32_t id = row.contextMenu == Kind::kToneRanges    ? kRangesSubmenu
                       : row.contextMenu == Kind::kSpongeModes ? kSpongeSubmenu
                                                               : kModesSubmenu;
    const OwnedMenu resource(host->LoadMenuResource(moduleInstance, id, 0));
    if (!resource) return;
    const MenuRef submenu = host->GetMenuItem(resource.Get(), 1);
    host->InsertMenuItem(menu, submenu, 0);
    AdjustModeSubmenu(submenu, row, imageMode);
    if (row.contextMenu != Kind::kDimmedMenu) CheckModeSubmenuItem(submenu);
}

void FillToolContextMenu(MenuRef menu, ListenerRef tool, const ImageDocInfo* info) {
    const PaintTool& row = ToolData(tool).Row();
    UpdateViewItems(menu, info);
    UpdateClipboardItems(menu);
    if (row.contextMenu == Kind::kSelection) return UpdateSelectionItems(menu, *info);
    host->CheckMenuItem(host->FindMenuItem(menu, kStandardPointer + GetPaintCursorKind() - kPaintCursorTool),
                        true);
    Enable(menu, kBrushSizePointer, row.Has(kUsesBrushes));
    if (row.Has(kUsesBrushes)) UpdateBrushItems(menu, tool);
    // The Eraser, the one tool with brushes but no modes, always offers the other brushes.
    if (row.contextMenu == Kind::kDimmedModes)
        for (const int32_t command : {kNextBrush, kPreviousBrush, kFirstBrush, kLastBrush})
            Enable(menu, command, true);
    AddModeSubmenu(menu, row, info ? info->mode : kRgbMode);
}

void SelectNextBrush(ListenerRef tool, int32_t command) {
    constexpr int32_t kBeyondAll = 10000;
    PaintToolBrush brush{};
    if (!host->SendToolMessage(tool, kMsgPaintGetBrush, &brush)) return;
    if (command == kPreviousBrush && brush.brush <= 1) return;
    const int32_t numbers[] = {brush.brush + 1, brush.brush - 1, 1, kBeyondAll};
    host->NotifyBrushChanged();
    brush.brush = SelectBrush(numbers[command - kNextBrush]);
    host->SendToolMessage(tool, kMsgPaintSetBrush, &brush);
}

void ApplyContextPaintMode(ListenerRef tool, int32_t command) {
    for (const auto& [own, item] : kOwnItems)
        if (own == command) return SetBrushPopupValue(item);
    PaintToolMode request{kPaintModes.modes[size_t(command - kModeCommands - 1)], 0};
    if (host->SendToolMessage(tool, kMsgPaintModeToMenuItem, &request)) SetBrushPopupValue(request.menuItem);
}

void RunContextMenuItem(ListenerRef tool, int32_t command) {
    if (command > kModeCommands) return ApplyContextPaintMode(tool, command);
    if (command <= kLastBrush) return SelectNextBrush(tool, command);
    if (command > kBrushSizePointer) return RunContextCommand(command);
    const auto kind = PaintCursor(kPaintCursorTool + command - kStandardPointer);
    ModuleData().paintCursorKind = kind;
    host->SetPaintCursorPreference(kind);
}
} // namespace

bool RunToolContextMenu(ListenerRef tool, ShortPoint viewPoint) {
    const PaintTool& row = ToolData(tool).Row();
    const ImageDocInfo* info = EditedImageInfo();
    int32_t id = row.Has(kUsesBrushes) ? kBrushMenu : kNoBrushMenu;
    if (row.contextMenu == Kind::kSelection) {
        if (!info) return false;
        id = HasPixelSelection() ? kSelectionMenu : kNoSelectionMenu;
    }
    EraseOutlineIfDrawn();
    OwnedMenu menu(host->LoadMenuResource(moduleInstance, id, 0));
    if (!menu) return false;
    FillToolContextMenu(menu.Get(), tool, info);
    const MenuRef chosen = host->PopUpMenuAt(menu.Get(), &viewPoint);
    const int32_t command = chosen ? host->GetMenuItemCommand(chosen) : 0;
    menu.Reset();
    if (command > 0) RunContextMenuItem(tool, command);
    return true;
}
