#include "TOOLPROJ/brushwork/Brushes/Palette.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/brushwork/Brushes/BrushCommands.h"
#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/brushwork/Frame/Options.h"
#include "TOOLPROJ/brushwork/Frame/PaintModes.h"
#include "TOOLPROJ/brushwork/Frame/Pixels.h"

#include <cstdio>
#include <utility>

namespace {
constexpr int16_t kPaletteDialog = 7001;
constexpr int32_t kPaletteMenu = 5214, kPaletteName = 14445;
constexpr int32_t kBrushesPaletteStateId = 55, kBrushesPaletteWindowId = 290, kWindowIdWord = 28;
constexpr int32_t kCellSide = 32;

enum Item {
    kBrushGridItemID = 100,
    kBrushTextItemID = 101,
    kBrushTypePopupItemID = 102,
    kBrushPaletteMenuItemID = 103,
    kBrushSliderItemID = 105,
    kBrushSliderNameItemID = 106,
    kBrushSliderEditItemID = 107,
};
// They are their places in the menu too.
enum Command { kNew = 1, kDelete = 2, kOptions = 4, kDefine = 6, kReset = 8, kLoad, kAppend, kSave };

// The menu as it was loaded; the commands are in its one submenu.
MenuRef& LoadedMenu(HWND palette) {
    return *static_cast<MenuRef*>(host->GetDialogStorage(palette));
}

void ShowSliderPlace(HWND palette, int32_t percent) {
    host->SetDialogItemValue(palette, kBrushSliderItemID, (percent - 1) / 99.0);
}

// Brings all that tools set up to date.
void ShowToolValues() {
    const PaintModuleData& module = ModuleData();
    const HWND palette = module.palette;
    if (!palette) return;
    SetItemEnabled(palette, kBrushTypePopupItemID, module.popupMenu && module.popupValue != 0);
    host->SetDialogItemMenu(palette, kBrushTypePopupItemID, module.popupMenu);
    const int32_t mode = module.popupValue == kNoItem ? 1 : module.popupValue;
    host->SetDialogItemValue(palette, kBrushTypePopupItemID, module.popupMenu ? mode : 0);

    host->SetDialogItemText(palette, kBrushSliderNameItemID, module.sliderName);
    (module.sliderName[0] ? host->ShowDialogItem : host->HideDialogItem)(palette, kBrushSliderNameItemID);
    for (const Item item : {kBrushSliderItemID, kBrushSliderEditItemID})
        SetItemEnabled(palette, item, module.sliderValue);
    if (!module.sliderValue) return;
    ShowSliderPlace(palette, module.sliderValue);
    host->SetDialogItemValue(palette, kBrushSliderEditItemID, module.sliderValue);
}

void UpdateBrushMenu(HWND palette) {
    const MenuRef menu = LoadedMenu(palette);
    for (const Command command : {kDelete, kOptions})
        host->SetMenuItemEnabled(host->FindMenuItem(menu, command), ModuleData().currentBrush != 0);
    host->SetMenuItemEnabled(host->FindMenuItem(menu, kDefine), HasPixelSelection());
}

void RunBrushMenuCommand(int32_t command) {
    switch (command) {
    case kNew:
        return NewBrushCommand();
    case kDelete:
        return DeleteBrush(ModuleData().currentBrush);
    case kOptions:
        return EditBrushAt(ModuleData().currentBrush);
    case kDefine:
        return DefineBrush();
    case kReset:
        return ResetBrushes();
    case kLoad:
        return LoadBrushes();
    case kAppend:
        return AppendBrushes();
    case kSave:
        return SaveBrushes();
    }
}

// The grid's lines run along each cell's bottom and right side.
void DrawBrushCell(const DialogDrawing& drawing) {
    const AcquiredBrushes brushes;
    const auto [top, left, bottom, right] = Wide(drawing.bounds);
    const ShortRect framed = Narrow(PixelRect{top, left, bottom - 1, right - 1});
    host->FillRectangle(drawing.dc, &drawing.bounds, nullptr, kColorGrid);
    host->FillRectangle(drawing.dc, &framed, nullptr, kColorGround);
    if (drawing.cell == ModuleData().currentBrush)
        host->FrameRectangle(drawing.dc, &framed, nullptr, kColorFrame);
    const RECT inside{left + 2, top + 2, right - 3, bottom - 3};
    if (brushes) brushes->DrawBrushShape(drawing.dc, GetBrush(drawing.cell), &inside, kFull);
}

void SetUpBrushesPalette(HWND palette) {
    ModuleData().palette = palette;
    host->SetWindowData(palette, kWindowIdWord, kBrushesPaletteWindowId);
    host->AllocateDialogStorage(palette, sizeof(MenuRef));
    LoadedMenu(palette) = *static_cast<MenuRef*>(host->GetDialogUserData(palette));
    host->AddGridItem(palette, kBrushGridItemID, nullptr, kCellSide, kCellSide, ModuleData().brushCount);
    host->AddSliderItem(palette, kBrushSliderItemID, 0, 1);
    AddWholeNumberItem(palette, kBrushSliderEditItemID, 1, 100, 100);
    for (const Item item : {kBrushTypePopupItemID, kBrushPaletteMenuItemID})
        host->AddPopUpMenuItem(palette, item, moduleInstance, 0, 0);
    host->SetDialogItemMenu(palette, kBrushPaletteMenuItemID, host->GetMenuItem(LoadedMenu(palette), 1));
    constexpr WPARAM kMenuWidth = 120; // its button is only an arrow
    SendMessageA(host->GetDialogItemWindow(palette, kBrushPaletteMenuItemID), CB_SETDROPPEDWIDTH, kMenuWidth,
                 0);

    // The grid takes what the palette grows by, and the others stay below it.
    host->AddLayoutItem(palette, kBrushGridItemID, false, false, false, true);
    for (const Item item : {kBrushPaletteMenuItemID, kBrushSliderItemID, kBrushSliderEditItemID,
                            kBrushSliderNameItemID, kBrushTypePopupItemID, kBrushTextItemID})
        host->AddLayoutItem(palette, item, false, true, false, true);
    ShowToolValues();
    ShowBrushList();
}

bool TakeItemHit(HWND palette, int32_t item) {
    const auto value = [&] { return int32_t(host->GetDialogItemValue(palette, item)); };
    if (item == kBrushTypePopupItemID) ModuleData().popupValue = int16_t(value());
    if (item == kBrushGridItemID && value() > 0) SelectBrush(value());
    if (item == kBrushPaletteMenuItemID) {
        const int32_t command = value();
        host->SetDialogItemValue(palette, item, 0);
        RunBrushMenuCommand(command);
    }
    return item == kBrushTypePopupItemID || item == kBrushGridItemID || item == kBrushPaletteMenuItemID;
}

// The tool isn't told; it reads the value when it next paints.
void TakeSlider(HWND palette, int32_t item) {
    const double value = host->GetDialogItemValue(palette, item);
    int16_t& percent = ModuleData().sliderValue;
    if (item == kBrushSliderItemID) {
        percent = int16_t(value * 99 + 1.5);
        host->SetDialogItemValue(palette, kBrushSliderEditItemID, percent);
    } else if (item == kBrushSliderEditItemID) {
        percent = int16_t(std::clamp(value, 1.0, 100.0));
        ShowSliderPlace(palette, percent);
    }
}

uint8_t BrushesPaletteProc(HWND palette, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        SetUpBrushesPalette(palette);
        return 1;
    case kMsgDialogItemHit:
        return TakeItemHit(palette, item);
    case kMsgDialogItemChanged:
        TakeSlider(palette, item);
        return 1;
    case kMsgDialogCellClick:
    case kMsgDialogCellDoubleClick: {
        const DialogCell& click = *static_cast<DialogCell*>(data);
        if (click.modifiers & kOptionKey)
            DeleteBrush(click.cell);
        else if (message == kMsgDialogCellClick)
            SelectBrush(click.cell);
        else
            EditBrushAt(click.cell);
        ShowBrushList();
        host->NotifyBrushChanged();
        return 1;
    }
    case kMsgDialogDrawCell:
        DrawBrushCell(*static_cast<DialogDrawing*>(data));
        return 1;
    case kMsgDialogPopUpSetup:
        if (item == kBrushPaletteMenuItemID) UpdateBrushMenu(palette);
        return 1;
    case kMsgDialogClose:
        host->DisposeMenu(LoadedMenu(palette));
        if (std::exchange(ModuleData().palette, {}))
            host->SaveWindowState(palette, kPaintModuleCode, kBrushesPaletteStateId, 0);
        return 1;
    case kMsgGetPaletteInfo: {
        PaletteInfo& info = *static_cast<PaletteInfo*>(data);
        info = {{}, kPaintModuleCode, kBrushesPaletteId, 1};
        std::snprintf(info.title, sizeof info.title, "%s", LoadResString(kPaletteName).GetResString());
        return 1;
    }
    }
    return 0;
}

WindowState StoredWindowState() {
    WindowState state;
    host->LoadWindowState(kPaintModuleCode, kBrushesPaletteStateId, &state);
    return state;
}

void HideBrushesPalette() {
    host->HideDialogItem(ModuleData().palette, 0);
    host->SaveWindowState(ModuleData().palette, kPaintModuleCode, kBrushesPaletteStateId, 0);
}
} // namespace

BrushPaletteState GetBrushPaletteState() {
    const PaintModuleData& module = ModuleData();
    return {module.sliderValue, module.popupValue, module.currentBrush};
}

void SetBrushPopupMenu(MenuRef menu) {
    ModuleData().popupMenu = menu;
    ShowToolValues();
}

void SetBrushPopupValue(int32_t item) {
    ModuleData().popupValue = int16_t(item);
    ShowToolValues();
}

void SetBrushSlider(int32_t percent) {
    ModuleData().sliderValue = int16_t(std::clamp(percent, 0, 100));
    ShowToolValues();
}

void SetBrushSliderName(const char* name) {
    std::snprintf(ModuleData().sliderName, sizeof ModuleData().sliderName, "%s", name ? name : "");
    ShowToolValues();
}

int16_t SelectBrush(int32_t number) {
    PaintModuleData& module = ModuleData();
    module.currentBrush = int16_t(std::clamp(number, 0, module.brushCount));
    if (!module.palette) return module.currentBrush;
    host->SetDialogItemValue(module.palette, kBrushGridItemID, module.currentBrush);
    ShortRect cell, grid;
    host->GetDialogListCellRect(module.palette, kBrushGridItemID, module.currentBrush, &cell);
    host->GetDialogItemRect(module.palette, kBrushGridItemID, &grid);
    if (module.currentBrush && (cell.top < 0 || cell.top + kCellSide / 2 > Height(grid)))
        host->SetDialogListScroll(module.palette, kBrushGridItemID, module.currentBrush);
    return module.currentBrush;
}

void ClearBrushesPalette() {
    SetBrushSliderName(nullptr);
    SetBrushSlider(0);
    SelectBrush(0);
    SetBrushPopupMenu({});
    SetBrushPopupValue(0);
}

void ShowBrushList() {
    if (const HWND palette = ModuleData().palette)
        host->SetDialogListCount(palette, kBrushGridItemID, ModuleData().brushCount);
    SelectBrush(ModuleData().currentBrush);
}

Status OpenBrushesPalette(int32_t left, int32_t top) {
    constexpr int32_t kResizablePalette = 16;
    MenuRef menu = host->LoadMenuResource(moduleInstance, kPaletteMenu, 0);
    if (!menu) return kOutOfMemory;
    const DialogRecord record{
        moduleInstance,   kPaletteDialog, BrushesPaletteProc, &menu, LoadResString(kPaletteName),
        kResizablePalette};
    if (host->CreateModelessDialog(&record, left, top)) return kNoError;
    host->DisposeMenu(menu);
    return kOutOfMemory;
}

void ShowBrushesPalette() {
    const WindowState state = StoredWindowState();
    if (!ModuleData().palette && OpenBrushesPalette(state.left, state.top) != kNoError) return;
    const HWND palette = ModuleData().palette;
    if (state.width && state.height)
        MoveWindow(palette, state.left, state.top, state.width, state.height, TRUE);
    host->ShowPaletteWindow(palette);
}

bool IsBrushesPaletteShown() {
    return ModuleData().palette && host->IsWindowShown(ModuleData().palette);
}

void ToggleBrushesPalette() {
    IsBrushesPaletteShown() ? HideBrushesPalette() : ShowBrushesPalette();
}

void RestoreBrushesPalette() {
    if (StoredWindowState().visible) ShowBrushesPalette();
}

// A window is hidden before it hears that it closes, so its state is saved first.
void RememberPaletteVisible() {
    ModuleData().paletteWasVisible = IsBrushesPaletteShown();
    const HWND palette = std::exchange(ModuleData().palette, {});
    if (!palette) return;
    host->SaveWindowState(palette, kPaintModuleCode, kBrushesPaletteStateId, 0);
    DestroyWindow(palette);
}
