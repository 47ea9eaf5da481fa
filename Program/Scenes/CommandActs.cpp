// Tools and menu commands.
#include "Core/API/PaintSession.h"
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Paint/PictureModes.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Program/Names.h"
#include "Program/Scenes/Player.h"

namespace {
std::string Joined(const Words& words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
    return text;
}

void Tool(Player&, const Words& words) {
    const ListenerRef tool = ToolOfName(Joined(words));
    const size_t alerts = ShownAlerts().size();
    ChooseTool(tool);
    if (host->GetCurrentTool() != tool && ShownAlerts().size() == alerts)
        throw Failure("The tool \"" + Joined(words) + "\" can't be chosen now.");
}

void Options(Player&, const Words&) {
    if (!host->SendToolMessage(host->GetCurrentTool(), kMsgToolOptions, nullptr))
        throw Failure("The chosen tool has no options.");
}

// What would make a dimmed filter work.
std::string Remedy(const NamedCommand& command) {
    const PropertyList* const filter = FindPropertyList(FindMenu(command.item)->filter);
    const ImageDocInfo* const painted = host->GetImageDocInfo(host->GetPaintEditDocument());
    if (filter && !painted) return "; it works on a picture in Paint Mode";
    if (!filter || filter->Supports(painted->mode)) return "";
    return "; " + ModeCommand(*filter, painted->mode) + " makes the picture one that it works on";
}

void Menu(Player&, const Words& words) {
    const NamedCommand command = CommandOfName(Joined(words));
    if (!command.Choose()) throw Failure(FromHostText(command.path) + " is dimmed" + Remedy(command) + ".");
}

void Undo(Player& player, const Words&) {
    player.Selects(ColorTarget::kOnPurpose);
    if (!ChooseHostCommand("Edit > Undo")) host->ReportError(kBadParameter, "undo", "nothing was done");
}

void Redo(Player& player, const Words&) {
    player.Selects(ColorTarget::kOnPurpose);
    if (!ChooseHostCommand("Edit > Redo")) host->ReportError(kBadParameter, "redo", "nothing was undone");
}
} // namespace

Acts CommandActs() {
    return {
        {"tool", "NAME", 1, kAnyNumber, Act::kAtRest, Tool},
        {"options", "", 0, 0, Act::kAtRest, Options},
        {"menu", "\"MENU > COMMAND\"", 1, kAnyNumber, Act::kAtRest, Menu},
        {"undo", "", 0, 0, Act::kAtRest, Undo},
        {"redo", "", 0, 0, Act::kAtRest, Redo},
    };
}
