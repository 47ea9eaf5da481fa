#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/brushwork/Brushes/Outline.h"
#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Select/Commands.h"

namespace {
template <class Record> Record& Params() {
    return *static_cast<Record*>(currentCall->params);
}

void FindForwardTarget() {
    ForwardToolRequest request{{}, 1};
    const int16_t eyedropper = host->FindToolIndex(FourCC("DROP"));
    if (eyedropper != -1) host->CallTool(eyedropper, nullptr, kMsgGetForwardTool, &request);
    ModuleData().targetTool = request.tool;
}

void AnswerPaletteWindow(PaletteWindowRequest& request) {
    constexpr int16_t kOffScreen = -1000;
    if (request.id != kBrushesPaletteId) return;
    if (!ModuleData().palette && OpenBrushesPalette(kOffScreen, kOffScreen) != kNoError) return;
    request.window = ModuleData().palette;
    request.answered = 1;
}

void ServeOutline(uint32_t message) {
    switch (message) {
    case kMsgPaintOutlineAtMouse:
        return ShowOutlineAtMouse(Params<PaintOutlinePoint>());
    case kMsgPaintOutlineErase:
        return EraseOutlineIfDrawn();
    case kMsgPaintOutlineReset:
        return ResetOutlineState();
    case kMsgPaintOutlineDispose:
        EraseOutlineIfDrawn();
        return DisposeBrushOutline();
    case kMsgPaintOutlineEnable:
        return SetOutlineEnabled(Params<int16_t>() != 0);
    case kMsgPaintSetCursorKind:
        ModuleData().paintCursorKind = Params<PaintCursor>();
        return;
    case kMsgPaintCursorOverride:
        ModuleData().cursorOverride = Params<int16_t>() = Params<int16_t>() != 0;
        return;
    }
}

void ServeBrushes(uint32_t message) {
    switch (message) {
    case kMsgShowBrushesPalette:
        return ShowBrushesPalette();
    case kMsgGetPaletteWindow:
        return AnswerPaletteWindow(Params<PaletteWindowRequest>());
    case kMsgGetBrushPaletteState:
        Params<BrushPaletteState>() = GetBrushPaletteState();
        return;
    case kMsgSetBrushPopupMenu:
        return SetBrushPopupMenu(Params<MenuRef>());
    case kMsgSetBrushPopupValue:
        return SetBrushPopupValue(Params<int32_t>());
    case kMsgSetBrushSlider:
        return SetBrushSlider(Params<int32_t>());
    case kMsgSetBrushSliderName:
        return SetBrushSliderName(static_cast<const char*>(currentCall->params));
    case kMsgSelectBrush:
        Params<int16_t>() = SelectBrush(Params<int16_t>());
        return;
    case kMsgShowBrushPicker:
        return ShowBrushPicker(Params<HWND>());
    case kMsgGetBrush:
        Params<BrushRequest>().brush = GetBrush(Params<BrushRequest>().number);
        return;
    case kMsgGetPrefDataSize:
        return GetBrushSettingsSize(Params<PrefDataSize>());
    case kMsgWritePrefData:
        return WriteBrushSettings(Params<PrefData>());
    case kMsgReadPrefData:
        return ReadBrushSettings(Params<PrefData>());
    }
}

void Serve(uint32_t message) {
    switch (message) {
    case kMsgUninstall:
        DisposeBrushOutline();
        DisposeBrushList();
        return SavePaintToolOptions();
    case kMsgAppStarted:
        FindForwardTarget();
        return RestoreBrushesPalette();
    case kMsgAppQuitting:
        return RememberPaletteVisible();
    case kMsgGetPluginEntry:
        return GetPaintToolEntry(Params<PluginEntryRequest>());
    case kMsgRunMenuCommand:
        return RunPaintCommand(Params<MenuCommand>().command);
    case kMsgUpdateMenuCommand:
        return UpdatePaintCommand(Params<MenuCommand>().item, Params<MenuCommand>().command);
    case kMsgShowMenuCommandHelp:
        return ShowPaintCommandHelp(Params<MenuCommand>().command);
    default:
        ServeOutline(message);
        ServeBrushes(message);
    }
}
} // namespace

int32_t DispatchToolCall() {
    if (currentCall->message == kMsgInstall) InstallBrushes();
    // Without its data block the module can do nothing.
    if (!host->GetToolData(toolIndex)) return 0;
    if (currentCall->message == kMsgInstall) RegisterPaintTools();
    Serve(currentCall->message);
    currentCall->privateData = host->GetToolEntry(toolIndex)->privateData;
    return 0;
}
