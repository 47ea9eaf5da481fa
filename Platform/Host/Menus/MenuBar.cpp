// The host's own menus: groups that modules put their commands into, and choosing a command.
#include "Platform/Host/Menus/Build.h"
#include "Platform/Host/Menus/Menus.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/DeferredCalls.h"

#include <algorithm>
#include <cstdio>
#include <map>

namespace {
enum MenuGroup : int32_t { kAcquireGroup = -1, kExportGroup = -2 };

struct MenuBar {
    std::map<int32_t, MenuRef> groups;
    MenuRef lastCommand; // for "Again"

    MenuBar() {
        constexpr struct {
            int32_t number;
            const char* name;
        } kGroups[] = {
            {kAcquireGroup, "Acquire Image"},
            {kExportGroup, "Export Image"},
            {1042, "Text"},
            {1112, "Object"},
            {1152, "Text > Show"},
            {1185, "Effects"},
            {1232, "Select"},
            {1242, "Adjust"},
            {1243, "Adjust > Colors"},
            {1244, "Adjust > Hues"},
            {1245, "Adjust > Grays"},
            {1250, "Palettes"},
            {1251, "Select > Brushes"},
            {10113, "Text > Kerning"},
        };
        for (const auto& group : kGroups) groups[group.number] = host->CreateMenuItem(group.name, 0, 0);
    }
};

bool AddCommandToMenu(int32_t group, MenuRef command) {
    const auto& groups = State<MenuBar>().groups;
    const auto found = groups.find(group);
    return found != groups.end() && host->InsertMenuItem(found->second, command, 0) == kNoError;
}

void AddAcquireMenuItem(const char* text, OwnerCode owner, int32_t command, int32_t) {
    host->AddCommandToMenu(kAcquireGroup, host->CreateMenuItem(text, owner, command));
}

void AddExportMenuItem(const char* text, OwnerCode owner, int32_t command, int32_t) {
    host->AddCommandToMenu(kExportGroup, host->CreateMenuItem(text, owner, command));
}

void SendMenuMessage(uint32_t message, MenuRef item) {
    const MenuItem* found = FindMenu(item);
    MenuCommand command{item, found->command};
    host->CallTool(host->FindToolIndex(found->owner), nullptr, message, &command);
}

bool Choose(MenuRef item) {
    if (!FindMenu(item)) return false;
    SendMenuMessage(kMsgUpdateMenuCommand, item);
    if (!host->IsMenuItemEnabled(item)) return false;
    State<MenuBar>().lastCommand = item;
    SendMenuMessage(kMsgRunMenuCommand, item);
    RunDeferredCalls();
    return true;
}

void Collect(MenuRef menu, std::vector<MenuRef>& commands) {
    for (const MenuRef item : FindMenu(menu)->items) {
        if (FindMenu(item)->owner) commands.push_back(item);
        Collect(item, commands);
    }
}

MenuRef FindCommand(auto isWanted) {
    for (const MenuRef item : MenuCommands())
        if (isWanted(*FindMenu(item))) return item;
    return {};
}

Status RepeatLastCommand() {
    return Choose(State<MenuBar>().lastCommand) ? kNoError : Status(-1);
}

bool GetAgainText(char* text, int32_t size) {
    const MenuItem* last = FindMenu(State<MenuBar>().lastCommand);
    if (last && size > 0) std::snprintf(text, size_t(size), "Again: %s", last->PlainText().c_str());
    return last;
}
} // namespace

std::string MenuItem::PlainText() const {
    std::string plain = text.substr(0, text.find('\t'));
    std::erase(plain, '&');
    return plain;
}

std::vector<MenuRef> MenuCommands() {
    std::vector<MenuRef> commands;
    for (const auto& [number, menu] : State<MenuBar>().groups) Collect(menu, commands);
    return commands;
}

bool ChooseMenuCommand(OwnerCode owner, int32_t command) {
    return Choose(
        FindCommand([&](const MenuItem& item) { return item.owner == owner && item.command == command; }));
}

bool ChooseMenuCommand(const std::string& text) {
    return Choose(FindCommand([&](const MenuItem& item) { return item.PlainText() == text; }));
}

void BuildMenuBar(HostProcs& procs) {
    procs.AddCommandToMenu = AddCommandToMenu;
    procs.AddAcquireMenuItem = AddAcquireMenuItem;
    procs.AddExportMenuItem = AddExportMenuItem;
    procs.RepeatLastCommand = RepeatLastCommand;
    procs.GetAgainText = GetAgainText;
}
