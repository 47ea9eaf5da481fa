#include "Core/API/ToolRequests.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/transformpanel/Palette/Palette.h"
#include "TOOLPROJ/transformpanel/Selection/Reading.h"

#include <cstring>

namespace transform {

TransformToolData toolData;

namespace {
constexpr int32_t kSettingsId = 1, kPalettesMenu = 1250, kHelpId = 11504;
constexpr int32_t kOpenCommand = 1, kOtherOpenCommand = 2;

// As they are stored.
struct TransformSettings {
    uint8_t layout = kLayoutRow, mode = kModeRelative;
    int16_t proportional = 0;
    uint8_t asGroup = 0, padding5 = 0;
    int16_t rotationDirection = kClockwise, skewDirection = kSkewHorizontal;
    uint8_t reserved = 0, padding11 = 0;
    int16_t referenceIndex = kTopLeft;
};
static_assert(sizeof(TransformSettings) == 14);

void StoreSettings() {
    const TransformState& state = toolData.state;
    const TransformSettings settings{toolData.layout,     state.mode, state.proportional,
                                     state.asGroup,       0,          state.rotationDirection,
                                     state.skewDirection, 0,          0,
                                     state.referenceIndex};
    PrefResourceRef entry = host->GetPrefResource(kToolCode, kSettingsId);
    if (!entry) entry = host->NewPrefResource(kToolCode, kSettingsId);
    if (!entry) return;
    if (host->SetPrefResourceSize(entry, sizeof settings) != kNoError) return host->RemovePrefResource(entry);
    std::memcpy(host->GetPrefResourcePtr(entry), &settings, sizeof settings);
}

void LoadSettings() {
    toolData = {};
    TransformSettings stored;
    const PrefResourceRef entry = host->GetPrefResource(kToolCode, kSettingsId);
    if (!entry || host->GetPrefResourceSize(entry) != int32_t(sizeof stored)) return StoreSettings();
    host->MoveBytes(host->GetPrefResourcePtr(entry), &stored, sizeof stored);
    TransformState& state = toolData.state;
    if (stored.layout <= kLayoutColumn) toolData.layout = Layout(stored.layout);
    if (stored.mode >= kModeRelative && stored.mode <= kModeDistanceAngle) state.mode = Mode(stored.mode);
    state.proportional = stored.proportional;
    state.asGroup = stored.asGroup;
    state.rotationDirection = stored.rotationDirection;
    state.skewDirection = stored.skewDirection;
    state.referenceIndex = IsAnchor(stored.referenceIndex) ? stored.referenceIndex : int16_t(kNoAnchor);
}

void Install() {
    LoadSettings();
    const MenuCommandRecord record{LoadResString(kTextCommand), kToolCode, kOpenCommand, kHelpId};
    const MenuRef command = host->CreateMenuCommand(&record);
    if (command && !host->AddCommandToMenu(kPalettesMenu, command)) host->DisposeMenu(command);
}

void ServeCommand(uint32_t message, const MenuCommand& command) {
    if (command.command != kOpenCommand && command.command != kOtherOpenCommand) return;
    if (message == kMsgShowMenuCommandHelp) return host->ShowHelpText(LoadResString(kTextHelp), kHelpLine);
    if (message == kMsgRunMenuCommand) return OpenPalette();
    host->SetMenuItemText(command.item, LoadResString(kTextCommand));
    host->SetMenuItemEnabled(command.item, host->HasActiveDocument());
}

void GiveWindow(PaletteWindowRequest& request) {
    if (OwnerCode(request.id) != kPaletteCode) return;
    if (!toolData.window && CreatePalette(-1000, -1000) != kNoError) return;
    request.window = toolData.window;
    request.answered = 1;
}
} // namespace
} // namespace transform

int32_t DispatchToolCall() {
    using namespace transform;
    switch (currentCall->message) {
    case kMsgInstall:
        Install();
        break;
    case kMsgAppStarted:
        if (SavedWindowState().open) OpenPalette();
        break;
    case kMsgAppQuitting:
        SaveWindowState();
        StoreSettings();
        break;
    case kMsgRunMenuCommand:
    case kMsgUpdateMenuCommand:
    case kMsgShowMenuCommandHelp:
        ServeCommand(currentCall->message, ParamsAs<MenuCommand>());
        break;
    case kMsgUpdatePalette: // also after a drag or an undo, which leave the selection as it is
        if (toolData.window && toolData.shownStamp != host->GetEditStamp()) FollowSelection(toolData.window);
        break;
    case kMsgQueryObjectBox:
        return ObjectBoxValues(ParamsAs<ObjectBoxRequest>()) == kNoError;
    case kMsgQueryRectBox:
        return RectBoxValues(ParamsAs<RectBoxRequest>()) == kNoError;
    case kMsgGetPaletteWindow:
        GiveWindow(ParamsAs<PaletteWindowRequest>());
        break;
    }
    return 0;
}
