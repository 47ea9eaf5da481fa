// A paint tool is a row of this kind; the frame does the rest.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Options.h"
#include "TOOLPROJ/brushwork/Frame/PaintModes.h"
#include "TOOLPROJ/brushwork/Frame/ToolTexts.h"
#include "TOOLPROJ/brushwork/Module.h"

struct PaintTool;
struct StrokeRules;

// The data block of a tool in the toolbox.
struct PaintToolData : ToolHeader {
    PropertyListRangeRef propertyList; // 0 for most selection tools
    MenuRef modesMenu;
    PaintToolOptions options;

    const PaintTool& Row() const;
};
inline PaintToolData& ToolData(ListenerRef tool) {
    return *static_cast<PaintToolData*>(host->GetListenerData(tool));
}

enum ToolTraits : uint32_t {
    kUsesBrushes = 1 << 0,
    kForwardsPointer = 1 << 1,   // to the eyedropper, while its keys are held
    kForwardsPressAsIs = 1 << 2, // the eyedropper gets a press, where others give it a context click
    kForwardsKeys = 1 << 3,
    kNeverShowsOutline = 1 << 4, // the precise pointer stands in for the brush's outline
    kHasNoCursor = 1 << 5,       // the precise pointer, whatever the user prefers
    kKeepsPrompt = 1 << 6,       // setting its cursor doesn't clear the status line
    kHasNoPropertyList = 1 << 7,

    kForwards = kForwardsPointer | kForwardsKeys,
};

// The right mouse button's menu, by what its Mode submenu holds.
enum class ContextMenuKind {
    kSelection, // another menu, with the commands for the selection
    kPaintModes,
    kDimmedModes,
    kDimmedMenu,
    kFilterModes,
    kSmudgeModes,
    kToneRanges,
    kSpongeModes,
};

// The events of the tools that paint. A tool with events of its own passes the others on to it.
uint8_t PaintToolHandler(ListenerRef tool, void* auxData, uint32_t message, void* params);
// What the selection tools answer alike, too.
bool HandleCommonEvent(ListenerRef tool, uint32_t message, void* params);

struct PaintTool {
    OwnerCode code = 0;
    int16_t id = 0;       // of its property list and its stored options
    int16_t resource = 0; // of its picture, cursor, modes menu and options dialog
    char shortcut = 0;
    ToolTexts texts{};
    int16_t sliderName = 0; // k...Text; 0: it has no strength

    uint32_t traits = 0;
    const OptionsRecord* options = nullptr;
    const ModesMenu* modes = nullptr;
    ContextMenuKind contextMenu = ContextMenuKind::kSelection;

    // Does what a press of the button asks for, until the release.
    Status (*begin)(PaintToolData& tool, const PaintBegin& press) = nullptr;
    const StrokeRules* stroke = nullptr;
    FilterEntry entry = nullptr;

    ListenerProc handler = PaintToolHandler;
    int32_t dataSize = sizeof(PaintToolData);
    int16_t settingsId = 0; // when it isn't the id

    bool Has(ToolTraits trait) const { return traits & trait; }
    int32_t SettingsId() const { return settingsId ? settingsId : id; }
};

// The names of the palette's slider.
constexpr int16_t kPressureText = 18045, kOpacityText = 18046, kExposureText = 18047, kGlowText = 18048;

// The mode that a tool paints in now.
PaintModeEngine ModeForImage(const PaintToolData& tool, ImageMode imageMode);

// The palette shows a strength in percent.
constexpr int32_t StrengthToPercent(int32_t strength) {
    return (strength * 100 + 128) / 255;
}
constexpr int32_t PercentToStrength(int32_t percent) {
    return (percent * 255 + 50) / 100;
}
