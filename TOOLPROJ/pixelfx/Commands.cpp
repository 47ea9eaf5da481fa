#include "TOOLPROJ/pixelfx/Commands.h"

#include "Core/API/PaintSession.h"
#include "Core/API/ZVTOOL.h"

static bool CanFeather(const ImageDocInfo& info) {
    return info.selectionKind == kSelectionMask;
}
static bool CanSelectColors(const ImageDocInfo& info) {
    return info.mode != kBitmapMode && info.mode != kMultichannelMode;
}

namespace {
struct Command {
    int32_t number;
    int32_t title, help, picture;
    bool (*suits)(const ImageDocInfo& info);
    void (*run)(int16_t toolIndex);
};
// In the order in which they are put into the Select menu.
const Command kCommands[] = {
    {kColorRangeCommand, 18040, 18092, 17017, CanSelectColors, RunColorRange},
    {kFeatherCommand, 18053, 18093, 17018, CanFeather, RunFeather},
};
constexpr int32_t kSelectMenu = 1232;
} // namespace

static const Command* FindCommand(int32_t number) {
    for (const Command& command : kCommands)
        if (command.number == number) return &command;
    return nullptr;
}

void RegisterMenuCommands() {
    for (const Command& command : kCommands) {
        const MenuCommandRecord record{LoadResString(command.title), FourCC("filt"), command.number,
                                       command.picture};
        const MenuRef item = host->CreateMenuCommand(&record);
        if (item && !host->AddCommandToMenu(kSelectMenu, item)) host->DisposeMenu(item);
    }
}

void RunMenuCommand(int32_t number) {
    if (const Command* command = FindCommand(number)) command->run(toolIndex);
}

void UpdateMenuCommand(int32_t number, MenuRef item) {
    const Command* command = FindCommand(number);
    if (!command) return;
    const DocumentRef document = host->GetPaintEditDocument();
    const ImageDocInfo* info = document ? host->GetImageDocInfo(document) : nullptr;
    if (info && command->suits(*info))
        host->SetMenuItemEnabled(item, true);
    else
        host->DisableMenuItem(item);
}

void ShowMenuCommandHelp(int32_t number) {
    constexpr int32_t kSpherize = 16430;
    constexpr int32_t kSpherizeHelp = 18120;
    const Command* command = FindCommand(number);
    if (command)
        host->ShowHelpText(LoadResString(command->help), kHelpLine);
    else if (number == kSpherize)
        host->ShowHelpText(LoadResString(kSpherizeHelp), kHelpLine);
}
