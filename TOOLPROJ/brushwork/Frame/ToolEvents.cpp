// What the tools answer to the toolbox, and their share of the Brushes palette.
#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Frame/ContextMenu.h"
#include "TOOLPROJ/brushwork/Frame/Pointer.h"

#include <cstring>

namespace {
void StoreOptions(const PaintToolData& tool) {
    const PaintTool& row = tool.Row();
    if (row.options) WriteToolSettings(row.SettingsId(), *row.options, tool.options);
}

void RunOptionsDialog(PaintToolData& tool) {
    const PaintTool& row = tool.Row();
    EditedOptions edited{*row.options, tool.options};
    const DialogProc procedure = row.options->dialog ? row.options->dialog : OptionsDialogProc;
    if (RunDialog(row.resource, procedure, &edited, row.texts.title) != kOKItem) return;
    tool.options = edited.options;
    StoreOptions(tool);
}

void GiveStatusText(const PaintTool& row, ToolStatusText& request) {
    const char* text = LoadResString(row.texts.status);
    const size_t size = std::strlen(text) + 1;
    if (int64_t(size) > request.size) return;
    std::memcpy(request.text, text, size);
    request.written = 1;
}

void TakePaletteValues(PaintToolData& tool) {
    const PaintTool& row = tool.Row();
    if (!row.sliderName) return;
    const BrushPaletteState palette = GetBrushPaletteState();
    tool.options.brushIndex = palette.brush;
    tool.options.strength = PercentToStrength(palette.slider);
    if (row.modes && palette.popupValue != kNoItem) tool.options.modeItem = palette.popupValue;
    StoreOptions(tool);
}

void ShowModes(const PaintToolData& tool, ImageMode imageMode) {
    const ModesMenu* modes = tool.Row().modes;
    if (!modes) return SetBrushPopupMenu({});
    const int16_t item = BuildModesMenu(*modes, tool.modesMenu, tool.options.modeItem, imageMode);
    SetBrushPopupMenu(tool.modesMenu);
    SetBrushPopupValue(item);
}

void ShowInPalette(const PaintToolData& tool, ImageMode imageMode) {
    const PaintTool& row = tool.Row();
    if (!row.sliderName) return ClearBrushesPalette();
    SetBrushSliderName(LoadResString(row.sliderName));
    SetBrushSlider(std::max(StrengthToPercent(tool.options.strength), 1));
    SelectBrush(row.Has(kUsesBrushes) ? tool.options.brushIndex : 0);
    ShowModes(tool, imageMode);
}

// 1 to 9 are tenths, 0 is all.
bool HandleStrengthKey(PaintToolData& tool, const ToolKey& key) {
    if (!tool.Row().sliderName || key.modifiers != 0 || key.character < '0' || key.character > '9')
        return false;
    const int32_t percent = key.character == '0' ? 100 : (key.character - '0') * 10;
    SetBrushSlider(percent);
    tool.options.strength = PercentToStrength(percent);
    return true;
}

// The modes of Burn, Dodge and Sponge are their items.
void AnswerModeItem(PaintToolData& tool, PaintToolMode& request) {
    const ModesMenu& menu = *tool.Row().modes;
    if (menu.modes.empty())
        tool.options.modeItem = request.menuItem = request.engineMode;
    else
        request.menuItem = MapEngineModeToMenuItem(menu, request.engineMode);
}

bool HandleBrushEvent(PaintToolData& tool, uint32_t message, void* params) {
    switch (message) {
    case kMsgPaintGetBrush:
        *static_cast<PaintToolBrush*>(params) = {tool.options.brushIndex, int16_t(tool.options.modeItem)};
        return true;
    case kMsgPaintSetBrush:
        tool.options.brushIndex = static_cast<PaintToolBrush*>(params)->brush;
        return true;
    case kMsgPaintToolUsesBrushes:
        static_cast<PaintToolImage*>(params)->imageMode = 1;
        return true;
    }
    return false;
}
} // namespace

PaintModeEngine ModeForImage(const PaintToolData& tool, ImageMode imageMode) {
    const int32_t item = GetBrushPaletteState().popupValue == kNoItem ? kNoItem : tool.options.modeItem;
    return MapPaintModeToEngine(tool.Row().modes, item, imageMode);
}

bool HandleCommonEvent(ListenerRef listener, uint32_t message, void* params) {
    switch (message) {
    case kMsgToolOptions:
        if (!ToolData(listener).Row().options) return false;
        RunOptionsDialog(ToolData(listener));
        return true;
    case kMsgToolContextClick:
        return RunToolContextMenu(listener, static_cast<ToolPointer*>(params)->viewPoint);
    case kMsgGetToolStatusText:
        GiveStatusText(ToolData(listener).Row(), *static_cast<ToolStatusText*>(params));
        return true;
    case kMsgPaintToolSaveOptions:
        // Tools that share a record store it from their dialogs only.
        if (!ToolData(listener).Row().settingsId) StoreOptions(ToolData(listener));
        return true;
    case kMsgPaintGetPluginRef:
        *static_cast<PaintToolPlugin*>(params) = {ToolData(listener).Row().entry != nullptr,
                                                  ToolData(listener).propertyList};
        return true;
    case kMsgPaintBegin: {
        PaintToolData& tool = ToolData(listener);
        const PaintBegin& press = *static_cast<PaintBegin*>(params);
        const Status status = WithMemory([&] { return tool.Row().begin(tool, press); });
        if (status)
            press.session->ReportPaintError(press.document, status, LoadResString(tool.Row().texts.action));
        return true;
    }
    }
    return false;
}

uint8_t PaintToolHandler(ListenerRef listener, void*, uint32_t message, void* params) {
    if (message == kMsgHandlerInit || message == kMsgHandlerDispose) return 0;
    PaintToolData& tool = ToolData(listener);
    const PaintTool& row = tool.Row();
    switch (message) {
    case kMsgToolAdjustCursor:
        return row.Has(kForwardsPointer) && SendToolMessageAtPointer(*static_cast<ToolPointer*>(params));
    case kMsgToolMouseDown:
        return row.Has(kForwardsPointer) &&
               SendToolPositionMessage(*static_cast<ToolPointer*>(params), row.Has(kForwardsPressAsIs));
    case kMsgToolRefreshCursor:
        return row.Has(kForwardsPointer) && SendToolMessageAtMouse(listener);
    case kMsgToolKey: {
        const ToolKey& key = *static_cast<ToolKey*>(params);
        return (row.Has(kForwardsKeys) && ForwardClickToTarget(key)) || HandleStrengthKey(tool, key);
    }
    case kMsgPaintSetCursor:
        SetPaintCursor(row);
        if (!row.Has(kKeepsPrompt)) host->ShowHelpText("", kToolPrompt);
        return 1;
    case kMsgPaintToolActivate:
        ShowInPalette(tool, static_cast<PaintToolImage*>(params)->imageMode);
        return 1;
    case kMsgPaintToolDeactivate:
        TakePaletteValues(tool);
        ClearBrushesPalette();
        return 1;
    case kMsgPaintImageModeChanged:
        if (!row.modes || row.modes->modes.empty()) return 0;
        TakePaletteValues(tool);
        ShowModes(tool, static_cast<PaintToolImage*>(params)->imageMode);
        return 1;
    case kMsgPaintModeToMenuItem:
        if (row.modes) AnswerModeItem(tool, *static_cast<PaintToolMode*>(params));
        return row.modes != nullptr;
    case kMsgPaintBegin:
        TakePaletteValues(tool);
        break;
    }
    return (row.Has(kUsesBrushes) && HandleBrushEvent(tool, message, params)) ||
           HandleCommonEvent(listener, message, params);
}
