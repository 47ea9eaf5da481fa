// The palettes of the modules that own a kind of fill.
#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Windows/User.h"

#include <map>

namespace {
constexpr int16_t kFillsAndPens = 2; // the category of an owner
constexpr int32_t kPalettesMenu = 1250;

struct FillPalettes {
    std::map<OwnerCode, HWND> windows;
};

HWND MakeFillPalette(OwnerCode owner, const std::string& title) {
    FillPaletteParams palette{};
    CallTool(FindToolIndex(owner), nullptr, kMsgFillGetPalette, &palette);
    if (!palette.procedure) return {};
    const HWND window =
        CreateDialogParamA(palette.instance, MAKEINTRESOURCEA(WORD(palette.dialogId)),
                           hostGlobals->mainWindow, reinterpret_cast<DLGPROC>(palette.procedure), 0);
    if (!window) return {};
    RECT inside;
    GetClientRect(window, &inside);
    SetWindowLongA(window, GWL_STYLE, GetWindowLongA(window, GWL_STYLE) | LONG(WS_CAPTION | WS_SYSMENU));
    SetWindowTextA(window, title.c_str());
    SetWindowSize(window, inside.right, inside.bottom);
    return window;
}

// It opens with the current fill, unless it has a selection to follow.
void ShowFillPalette(const MenuItem& command) {
    HWND& window = State<FillPalettes>().windows[command.owner];
    if (!IsWindow(window)) window = MakeFillPalette(command.owner, command.PlainText());
    const AttributeRef fill = IsPenColorTarget() ? GetCurrentPen() : GetCurrentFill();
    if (CountMembers(kSelection) == 0) SendMessageA(window, kPaletteTakeFill, WPARAM(fill.value), 0);
    ReleaseAttribute(fill);
    ShowPaletteWindow(window);
}

Status RegisterFillOwner(int16_t category, const FillOwnerRecord* owner) {
    if (category != kFillsAndPens) return kNoError;
    const MenuRef command = CreateMenuItem(owner->description, owner->owner, 0);
    FindMenu(command)->run = ShowFillPalette;
    AddCommandToMenu(kPalettesMenu, command);
    return kNoError;
}
} // namespace

void BuildFillPalettes(HostProcs& procs) {
    procs.RegisterFillOwner = RegisterFillOwner;
}
