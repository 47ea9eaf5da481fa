// The module's entry and its menu commands.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/tools/MessageParams.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Attributes/Kerning.h"
#include "TOOLPROJ/typesheet/Bar/Bar.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Palette/Palette.h"
#include "TOOLPROJ/typesheet/Ruler/Windows.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>
#include <utility>

namespace {
constexpr int32_t kTextMenu = 1042, kShowMenu = 1152, kPalettesMenu = 1250, kKerningMenu = 10113;

constexpr struct Command {
    TypeCommand number;
    int32_t title, help;
    int32_t menu, hostHelp;
    WORD accelerators;
} kCommands[] = {
    {kCommandPalette, kTextTypeCommand, kTextPaletteHelp, kTextMenu, 11212, 1050},
    {kCommandTighten, kTextTighten, kTextTightenHelp, kKerningMenu, 13055, 1051},
    {kCommandLoosen, kTextLoosen, kTextLoosenHelp, kKerningMenu, 13056, 1052},
    {kCommandConfigureKerning, kTextConfigureKerning, kTextConfigureKerningHelp, kKerningMenu, 13057, 0},
    {kCommandRuler, kTextShowRuler, kTextRulerHelp, kShowMenu, 15009, 55},
    {kCommandVerticalRuler, kTextShowVerticalRuler, kTextVerticalRulerHelp, kShowMenu, 15034, 56},
};

bool IsRulerCommand(int32_t command) {
    return command == kCommandRuler || command == kCommandVerticalRuler;
}

bool AddToMenu(int32_t menu, MenuRef item) {
    if (!item) return false;
    if (host->AddCommandToMenu(menu, item)) return true;
    host->DisposeMenu(item);
    return false;
}

void RegisterTypeCommands() {
    for (const Command& command : kCommands) {
        if (command.number == kCommandVerticalRuler && !hostGlobals->doubleByteSystem) continue;
        const MenuCommandRecord record{LoadResString(command.title), kToolCodeTypesheet, command.number,
                                       command.hostHelp};
        if (AddToMenu(command.menu, host->CreateMenuCommand(&record)) && command.accelerators)
            host->AttachAccelerators(
                kToolCodeTypesheet, hostGlobals->mainWindow,
                LoadAcceleratorsA(moduleInstance, MAKEINTRESOURCEA(command.accelerators)));
    }
    AddToMenu(kPalettesMenu, host->CreateMenuItem(LoadResString(kHostTextPaletteEntry), kToolCodeTypesheet,
                                                  kCommandPalette));
}

// What the stored attributes refer to was of another run.
void ForgetFormerReferences() {
    if (!FindPreference(kPrefAttributes, sizeof(TypeAttributes))) return;
    TypeAttributes& attributes = GetCurrentTypeAttributes();
    attributes.ClearChangesAndReferences();
    attributes.typeStyle = {};
    attributes.paragraphStyle = {};
    attributes.fontName[sizeof attributes.fontName - 1] = 0;
}

void Install() {
    typeModule = {};
    RegisterTypeCommands();
    InstallTypePalette();
    InstallTextRulers();
    ForgetFormerReferences();
}

// The windows mustn't outlive their procedures.
void Uninstall() {
    typeModule.isQuitting = true;
    CloseTypePalette();
    DestroyTextRulers();
    for (AnyBlock& text : typeModule.linkTexts) host->DisposeBlock(std::exchange(text, nullptr));
}

void RunCommand(int32_t command) {
    if (IsRulerCommand(command))
        RunRulerCommand(command);
    else if (command <= kCommandPalette)
        OpenTypePalette();
    else
        FineKerningCommand(command);
}

void UpdateCommand(const MenuCommand& command) {
    if (IsRulerCommand(command.command)) UpdateRulerMenuItem(command.item, command.command);
    const bool changesText = command.command == kCommandTighten || command.command == kCommandLoosen;
    host->SetMenuItemEnabled(command.item, host->HasActiveDocument() && (!changesText || IsTextSelected()));
}

void ShowTypeCommandHelp(int32_t number) {
    const Command* const command = std::ranges::find(kCommands, number, &Command::number);
    if (command == std::end(kCommands))
        host->ShowHelpText("", kToolPrompt);
    else
        host->ShowHelpText(LoadResString(command->help), kHelpLine);
}
} // namespace

int32_t DispatchToolCall() {
    switch (currentCall->message) {
    case kMsgInstall:
        Install();
        break;
    case kMsgUninstall:
        Uninstall();
        break;
    case kMsgAppStarted:
        ForgetFormerReferences();
        RestoreTypePalette();
        break;
    case kMsgAppQuitting:
        typeModule.isQuitting = true;
        SaveTypePaletteState();
        break;
    case kMsgFontsChanged:
        RefillFontLists();
        break;
    case kMsgRunMenuCommand:
        RunCommand(ParamsAs<MenuCommand>().command);
        break;
    case kMsgUpdateMenuCommand:
        UpdateCommand(ParamsAs<MenuCommand>());
        break;
    case kMsgShowMenuCommandHelp:
        ShowTypeCommandHelp(ParamsAs<MenuCommand>().command);
        break;
    case kMsgUpdatePalette: // also after what tells nobody, such as undo, Find or another module's change
        if (AreAttributesOutdated() && !HasUnappliedEntries())
            host->SendNotification(kNotifyTextStyleApplied, nullptr);
        break;
    case kMsgGetPaletteWindow:
        ProvideTypePalette(ParamsAs<PaletteWindowRequest>());
        break;
    default:
        return TakeRulerMessage(currentCall->message, currentCall->params);
    }
    return 0;
}
