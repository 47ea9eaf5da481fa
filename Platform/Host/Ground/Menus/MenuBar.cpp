// The host's own menus: groups that modules put their commands into, and choosing a command.
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Menus/Build.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"

#include <algorithm>
#include <cstdio>

namespace {
enum MenuGroup : int32_t { kAcquireGroup = -1, kExportGroup = -2, kFilterGroup = -3 };

struct Group {
    int32_t number;
    std::string name;
    MenuRef menu;
};

struct MenuBar {
    std::vector<Group> groups; // in the order of the menu bar
    MenuRef lastCommand;       // for "Again"

    MenuBar() {
        constexpr struct {
            int32_t number;
            const char* name;
        } kGroups[] = {
            {kAcquireGroup, "Acquire Image"},
            {kExportGroup, "Export Image"},
            {1042, "Text"},
            {1152, "Text > Show"},
            {10113, "Text > Kerning"},
            {1112, "Object"},
            {1185, "Effects"},
            {1232, "Select"},
            {1251, "Select"},
            {1242, "Adjust"},
            {1243, "Adjust > Colors"},
            {1244, "Adjust > Hues"},
            {1245, "Adjust > Grays"},
            {1250, "Palettes"},
        };
        for (const auto& [number, name] : kGroups) Add(number, name);
    }

    MenuRef Add(int32_t number, const std::string& name) {
        return groups.emplace_back(Group{number, name, host->CreateMenuItem(name.c_str(), 0, 0)}).menu;
    }

    // A submenu of the Filter menu is there once a filter needs it.
    MenuRef FilterMenu(const std::string& category) {
        const std::string name = category.empty() ? "Filter" : "Filter > " + category;
        const auto found = std::ranges::find(groups, name, &Group::name);
        return found == groups.end() ? Add(kFilterGroup, name) : found->menu;
    }
};

bool AddCommandToMenu(int32_t group, MenuRef command) {
    const auto& groups = State<MenuBar>().groups;
    const auto found = std::ranges::find(groups, group, &Group::number);
    const MenuItem* added = FindMenu(command);
    if (found == groups.end() || !added) return false;
    const bool isNamelessMenu = added->text.empty() && !added->items.empty();
    if (!isNamelessMenu) return host->InsertMenuItem(found->menu, command, 0) == kNoError;
    // Such a one comes from a module's resources, to bring its items here.
    for (const MenuRef item : std::vector<MenuRef>(added->items)) host->InsertMenuItem(found->menu, item, 0);
    host->DisposeMenu(command);
    return true;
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

void Update(MenuRef item) {
    const MenuItem& found = *FindMenu(item);
    if (!found.isReady) return SendMenuMessage(kMsgUpdateMenuCommand, item);
    host->SetMenuItemEnabled(item, found.isReady(found));
}

// Opens the menus around an item, the outermost first, and brings it up to date. False when one of them is
// dimmed or takes it away.
bool Reach(MenuRef item) {
    const MenuRef parent = FindMenu(item)->parent;
    if (parent && (!Reach(parent) || !FindMenu(item))) return false;
    if (FindMenu(item)->owner) Update(item);
    return host->IsMenuItemEnabled(item);
}

void Run(MenuRef item) {
    if (FindMenu(item)->run) {
        FindMenu(item)->run(*FindMenu(item));
    } else {
        SendMenuMessage(kMsgRunMenuCommand, item);
    }
    RunDeferredCalls();
}

void Collect(MenuRef menu, std::vector<MenuRef>& commands) {
    for (const MenuRef item : FindMenu(menu)->items) {
        if (FindMenu(item)->owner && FindMenu(item)->items.empty()) commands.push_back(item);
        Collect(item, commands);
    }
}

void DropItemsOf(OwnerCode owner, MenuRef menu) {
    for (const MenuRef item : std::vector<MenuRef>(FindMenu(menu)->items)) {
        DropItemsOf(owner, item);
        if (FindMenu(item)->owner == owner) host->DisposeMenu(item);
    }
}

MenuRef FindCommand(auto isWanted) {
    for (const MenuRef item : MenuCommands())
        if (isWanted(*FindMenu(item))) return item;
    return {};
}

Status RepeatLastCommand() {
    return ChooseMenuCommand(State<MenuBar>().lastCommand) ? kNoError : Status(-1);
}

bool GetAgainText(char* text, int32_t size) {
    const MenuItem* last = FindMenu(State<MenuBar>().lastCommand);
    if (last && size > 0) std::snprintf(text, size_t(size), "Again: %s", last->PlainText().c_str());
    return last;
}
} // namespace

std::string MenuItem::PlainText() const {
    std::string plain;
    for (size_t i = 0; i < text.size() && text[i] != '\t'; ++i) {
        if (text[i] == '&' && i + 1 < text.size()) ++i; // marks the access key, or another one that is shown
        plain += text[i];
    }
    return plain;
}

std::string MenuPath(MenuRef item) {
    const MenuItem& found = *FindMenu(item);
    return found.parent ? MenuPath(found.parent) + " > " + found.PlainText() : found.PlainText();
}

std::string MenuHelp(MenuRef item) {
    constexpr int32_t kAreas[] = {1, 3}; // modules use either
    if (const PropertyList* filter = FindPropertyList(FindMenu(item)->filter)) return filter->help;
    for (const int32_t area : kAreas) host->ShowHelpText("", area);
    SendMenuMessage(kMsgShowMenuCommandHelp, item);
    const std::string help = StatusLineText(kAreas[0]);
    return help.empty() ? StatusLineText(kAreas[1]) : help;
}

std::vector<MenuRef> MenuCommands() {
    std::vector<MenuRef> commands;
    for (const Group& group : State<MenuBar>().groups) Collect(group.menu, commands);
    return commands;
}

void UpdateMenuCommands() {
    for (const MenuRef item : MenuCommands())
        if (FindMenu(item)) Reach(item);
}

MenuRef FilterMenu(const std::string& category) {
    return State<MenuBar>().FilterMenu(category);
}

void DropMenuCommandsOf(OwnerCode owner) {
    for (const Group& group : State<MenuBar>().groups) DropItemsOf(owner, group.menu);
    DropShortcutsOf(owner);
}

bool ChooseMenuCommand(MenuRef item) {
    if (!FindMenu(item) || !Reach(item)) return false;
    State<MenuBar>().lastCommand = item;
    Run(item);
    return true;
}

bool ChooseMenuCommand(OwnerCode owner, int32_t command) {
    return ChooseMenuCommand(
        FindCommand([&](const MenuItem& item) { return item.owner == owner && item.command == command; }));
}

bool ChooseMenuCommand(const std::string& text) {
    return ChooseMenuCommand(FindCommand([&](const MenuItem& item) { return item.PlainText() == text; }));
}

void BuildMenuBar(HostProcs& procs) {
    DropAtUnload([](int16_t toolIndex) { DropMenuCommandsOf(ModuleCode(toolIndex)); });
    procs.AddCommandToMenu = AddCommandToMenu;
    procs.AddAcquireMenuItem = AddAcquireMenuItem;
    procs.AddExportMenuItem = AddExportMenuItem;
    procs.RepeatLastCommand = RepeatLastCommand;
    procs.GetAgainText = GetAgainText;
}
