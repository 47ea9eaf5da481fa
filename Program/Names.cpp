#include "Program/Names.h"

#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Windows/Modules.h"
#include "Program/Scenes/Words.h"

#include <algorithm>
#include <functional>

namespace {
std::string CodeText(OwnerCode code) {
    return code ? std::string{char(code >> 24), char(code >> 16), char(code >> 8), char(code)} : "";
}

// As the status line has it while the pointer rests on the tool, without its key: "Lasso tool[L]".
std::string ShownName(ListenerRef tool) {
    host->ShowHelpText("", 1);
    host->SendToolMessage(tool, kMsgToolShowName, nullptr);
    const std::string name = StatusLineText(1);
    return name.substr(0, name.find('['));
}

// As the status line has it while the tool is chosen.
std::string NameOf(ListenerRef tool) {
    char text[256] = {};
    ToolStatusText status{text, sizeof text, 0};
    host->SendToolMessage(tool, kMsgGetToolStatusText, &status);
    return *text ? text : ShownName(tool);
}

// Modules whose tools share one name have that of each picture among their texts, under its number.
std::string NameOfPicture(ListenerRef tool) {
    char text[256] = {};
    LoadStringA(ModuleInstance(ModuleOfListener(tool)), UINT(host->GetToolRecord(tool)->resourceId), text,
                sizeof text);
    return text;
}

void TellApart(std::vector<NamedTool>& tools) {
    const std::vector<NamedTool> before = tools;
    for (NamedTool& tool : tools) {
        if (std::ranges::count(before, tool.name, &NamedTool::name) == 1) continue;
        const std::string ofPicture = NameOfPicture(tool.tool);
        const std::string name = ofPicture.empty() ? ShownName(tool.tool) : ofPicture;
        if (!name.empty()) tool.name = name;
    }
}

// Those that pass the first test that any passes.
template <class Named>
std::vector<Named> BestOf(const std::vector<Named>& all,
                          std::initializer_list<std::function<bool(const Named&)>> tests) {
    std::vector<Named> found;
    for (const auto& fits : tests)
        if (found.empty()) std::ranges::copy_if(all, std::back_inserter(found), fits);
    return found;
}

std::vector<NamedCommand> MenusOf(const std::vector<NamedCommand>& commands) {
    std::vector<NamedCommand> menus;
    for (const NamedCommand& command : commands)
        for (MenuRef menu = FindMenu(command.item)->parent; menu != MenuBar(); menu = FindMenu(menu)->parent)
            if (!std::ranges::count(menus, menu, &NamedCommand::item))
                menus.push_back({MenuPath(menu), menu});
    return menus;
}

std::vector<NamedCommand> Fitting(const std::vector<NamedCommand>& commands, const std::string& name) {
    const std::string wanted = Plain(name);
    return BestOf<NamedCommand>(
        commands,
        {[&](const NamedCommand& command) { return Plain(command.path) == wanted; },
         [&](const NamedCommand& command) { return command.path.ends_with("> " + name); }, // Cut, and not CUT
         [&](const NamedCommand& command) { return Plain(command.path).ends_with("> " + wanted); }});
}

// Show Text Ruler is Hide Text Ruler while the ruler shows. The name is a plain one.
std::string Opposite(const std::string& name) {
    const size_t menu = name.rfind("> ");
    const size_t start = menu == std::string::npos ? 0 : menu + 2;
    const std::string word = name.substr(start, 5);
    if (word != "show " && word != "hide ") return "";
    return name.substr(0, start) + (word == "show " ? "hide " : "show ") + name.substr(start + 5);
}
} // namespace

std::string ToolHelp(const NamedTool& tool) {
    const StatusLineStays stays;
    constexpr int32_t kPrompt = 3;
    host->ShowHelpText("", kPrompt);
    host->SendToolMessage(tool.tool, kMsgShowToolHelp, nullptr);
    return StatusLineText(kPrompt);
}

std::vector<NamedTool> AllTools() {
    const StatusLineStays stays;
    std::vector<NamedTool> tools{{host->FindToolboxTool(kArrow), "Arrow", "", "ARRW"},
                                 {host->FindToolboxTool(FourCC("TEXT")), "Text", "text", "TEXT"},
                                 {host->FindToolboxTool(FourCC("BEZI")), "Polygon", "line", "BEZI"}};
    for (const auto& [tool, group, groupName] : ToolboxTools()) {
        const ToolHeader header = *host->GetToolRecord(tool);
        if (!header.resourceId) continue; // the host's own
        const int16_t module = ModuleOfListener(tool);
        const std::string name = NameOf(tool);
        tools.push_back({tool, name.empty() && module ? ModuleName(module) : name,
                         groupName.empty() ? CodeText(group) : groupName,
                         (module ? ModuleFile(module) : "") + ":" + std::to_string(header.resourceId)});
    }
    TellApart(tools);
    return tools;
}

ListenerRef ToolOfName(const std::string& name) {
    const std::string wanted = Plain(name);
    const std::vector<NamedTool> all = AllTools();
    const std::vector<NamedTool> found = BestOf<NamedTool>(
        all,
        {[&](const NamedTool& tool) { return Plain(tool.id) == wanted || tool.id.ends_with(":" + wanted); },
         [&](const NamedTool& tool) {
             return Plain(tool.name) == wanted || Plain(tool.name) == wanted + " tool";
         },
         [&](const NamedTool& tool) { return Plain(tool.name).find(wanted) != std::string::npos; }});
    if (found.size() == 1) return found[0].tool;
    std::vector<std::string> names;
    for (const NamedTool& tool : found) names.push_back(tool.name + " (" + tool.id + ")");
    if (!found.empty()) throw Failure("Several tools fit \"" + name + "\": " + Listed(names) + ".");
    throw Failure(
        "There is no tool \"" + name + "\"; " + ProgramName() + " list tools names them." +
        (hostGlobals->doubleByteSystem ? "" : " With ORVANE_DOUBLE_BYTE=1 there are more, for Japanese."));
}

bool NamedCommand::Choose() const {
    return FindMenu(item)->IsCommand() ? ChooseMenuCommand(item) : OpenMenu(item);
}

std::vector<NamedCommand> AllCommands() {
    UpdateMenu(MenuBar());
    std::vector<NamedCommand> commands;
    for (const MenuRef item : MenuCommands()) commands.push_back({MenuPath(item), item});
    return commands;
}

NamedCommand CommandOfName(const std::string& name) {
    const std::string wanted = Plain(name);
    const std::vector<NamedCommand> all = AllCommands();
    std::vector<NamedCommand> found = Fitting(all, name);
    if (found.empty()) found = Fitting(MenusOf(all), name);
    if (found.size() == 1) return found[0];
    std::vector<std::string> paths;
    for (const NamedCommand& command : found) paths.push_back(command.path);
    if (!found.empty()) throw Failure("There are several commands \"" + name + "\": " + Listed(paths) + ".");
    if (found = Fitting(all, Opposite(wanted)); !found.empty())
        throw Failure("There is no command \"" + name + "\" now; it is called \"" + found[0].path + "\".");
    // What lies in the menu that was meant; a menu in it stands for all of its commands.
    const std::string menu = wanted.substr(0, wanted.rfind('>') + 1);
    for (const NamedCommand& command : all) {
        if (menu.empty() || !Plain(command.path).starts_with(menu)) continue;
        const std::string item = command.path.substr(0, command.path.find(" > ", menu.size()));
        if (paths.empty() || paths.back() != item) paths.push_back(item);
    }
    throw Failure(
        "There is no command \"" + name + "\"; " +
        (paths.empty() ? ProgramName() + " list commands names them." : "there are: " + Listed(paths) + "."));
}
