// The menu bar: its menus, the groups that modules put their commands into, and choosing a command.
#include "Platform/Host/Ground/HelpMode.h"
#include "Platform/Host/Ground/Menus/Build.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace {
// The menus that a group of commands goes into.
constexpr int32_t kAcquireGroup = -1;
constexpr struct Group {
    int32_t number;
    const char* menu;
} kGroups[] = {
    {kAcquireGroup, "Acquire Image"},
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

struct TheMenuBar {
    MenuRef menu = CreateMenuItem("", 0, 0);
    MenuRef lastCommand; // for "Again"

    TheMenuBar() {
        // From left to right; others follow.
        for (const char* name :
             {"Edit", "View", "Document", "Object", "Text", "Image", "Select", "Adjust", "Effects", "Filter",
              "Acquire Image", "Export Image", "Palettes", "Window", "Help"})
            InsertMenuItem(menu, CreateMenuItem(name, 0, 0), 0);
    }
};

MenuRef FindNamed(MenuRef menu, const std::string& name) {
    const std::vector<MenuRef>& items = FindMenu(menu)->items;
    const auto found =
        std::ranges::find_if(items, [&](MenuRef item) { return FindMenu(item)->Name() == name; });
    return found == items.end() ? MenuRef() : *found;
}

// What is missing on the way is made by `make`, or ends it.
MenuRef FollowPath(const std::string& path, MenuRef (*make)(MenuRef menu, const std::string& name)) {
    constexpr std::string_view kBetween = " > ";
    MenuRef place = MenuBar();
    for (size_t start = 0, end; place && start < path.size(); start = end + kBetween.size()) {
        end = std::min(path.find(kBetween, start), path.size());
        const std::string name = path.substr(start, end - start);
        const MenuRef next = FindNamed(place, name);
        place = next ? next : make(place, name);
    }
    return place;
}

MenuRef AddMenu(MenuRef menu, const std::string& name) {
    const MenuRef added = CreateMenuItem(MenuText(name).c_str(), 0, 0);
    InsertMenuItem(menu, added, 0);
    return added;
}
} // namespace

bool AddCommandToMenu(int32_t group, MenuRef command) {
    const auto found = std::ranges::find(kGroups, group, &Group::number);
    const MenuItem* added = FindMenu(command);
    if (found == std::end(kGroups) || !added) return false;
    const MenuRef menu = MenuAt(found->menu);
    const bool isNamelessMenu = added->text.empty() && !added->items.empty();
    if (!isNamelessMenu) return InsertMenuItem(menu, command, 0) == kNoError;
    // Such a one comes from a module's resources, to bring its items here.
    for (const MenuRef item : std::vector<MenuRef>(added->items)) InsertMenuItem(menu, item, 0);
    DisposeMenu(command);
    return true;
}

static void AddAcquireMenuItem(const char* text, OwnerCode owner, int32_t command, int32_t) {
    AddCommandToMenu(kAcquireGroup, CreateMenuItem(text, owner, command));
}

static void SendMenuMessage(uint32_t message, MenuRef item) {
    const MenuItem* found = FindMenu(item);
    MenuCommand command{item, found->command};
    CallTool(FindToolIndex(found->owner), nullptr, message, &command);
}

static bool isUpdating;
static int commandsRun;

bool IsMenuUpdating() {
    return isUpdating;
}

int CountCommandsRun() {
    return commandsRun;
}

static void Update(MenuRef item) {
    const bool before = std::exchange(isUpdating, true);
    if (const auto update = FindMenu(item)->update)
        update(item);
    else if (const OwnerCode owner = FindMenu(item)->owner)
        FindToolIndex(owner) > 0 ? SendMenuMessage(kMsgUpdateMenuCommand, item) : DisableMenuItem(item);
    isUpdating = before;
}

// Opens the menus around an item, the outermost first, and brings it up to date. False when one of them is
// dimmed or takes it away.
static bool Reach(MenuRef item) {
    const MenuRef parent = FindMenu(item)->parent;
    if (parent && (!Reach(parent) || !FindMenu(item))) return false;
    Update(item);
    return IsMenuItemEnabled(item);
}

static bool IsExplained(MenuRef item) {
    if (!IsHelpMode() || FindMenu(item)->name == kHelpModeCommand) return false;
    const std::string help = MenuHelp(item);
    return HandleHelpMode((help.empty() ? MenuPath(item) : help).c_str());
}

static void Run(MenuRef item, bool isAgain) {
    ++commandsRun;
    // Which may be gone before it is done.
    if (const MenuItem command = *FindMenu(item); isAgain && command.repeat)
        command.repeat(command);
    else if (command.run)
        command.run(command);
    else
        SendMenuMessage(kMsgRunMenuCommand, item);
    RunDeferredCalls();
}

static void Collect(MenuRef menu, std::vector<MenuRef>& commands) {
    for (const MenuRef item : FindMenu(menu)->items) {
        if (FindMenu(item)->IsCommand()) commands.push_back(item);
        Collect(item, commands);
    }
}

static void DropItemsOf(OwnerCode owner, MenuRef menu) {
    for (const MenuRef item : std::vector<MenuRef>(FindMenu(menu)->items)) {
        DropItemsOf(owner, item);
        if (FindMenu(item)->owner == owner) DisposeMenu(item);
    }
}

static MenuRef FindCommand(auto isWanted) {
    for (const MenuRef item : MenuCommands())
        if (isWanted(*FindMenu(item))) return item;
    return {};
}

static bool Choose(MenuRef item, bool isAgain) {
    if (!FindMenu(item) || !Reach(item)) return false;
    if (IsExplained(item)) return true;
    if (FindMenu(item)->owner) State<TheMenuBar>().lastCommand = item;
    Run(item, isAgain);
    return true;
}

Status RepeatLastCommand() {
    return Choose(State<TheMenuBar>().lastCommand, true) ? kNoError : Status(-1);
}

bool GetAgainText(char* text, int32_t size) {
    const MenuRef last = State<TheMenuBar>().lastCommand;
    if (!FindMenu(last) || !Reach(last)) return false;
    std::string name = FindMenu(last)->PlainText();
    if (FindMenu(last)->repeat) name = name.substr(0, name.find("...")); // it doesn't ask
    if (size > 0) std::snprintf(text, size_t(size), "Again: %s", name.c_str());
    return true;
}

std::string MenuItem::PlainText() const {
    std::string plain;
    for (size_t i = 0; i < text.size() && text[i] != '\t'; ++i) {
        if (text[i] == '&' && i + 1 < text.size()) ++i; // marks the access key, or another one that is shown
        plain += text[i];
    }
    return plain;
}

std::string MenuText(std::string plain) {
    for (size_t at = 0; (at = plain.find('&', at)) != std::string::npos; at += 2) plain.insert(at, 1, '&');
    return plain;
}

MenuRef MenuBar() {
    return State<TheMenuBar>().menu;
}

MenuRef MenuAt(const std::string& path) {
    return FollowPath(path, AddMenu);
}

MenuRef FindMenuAt(const std::string& path) {
    return FollowPath(path, [](MenuRef, const std::string&) { return MenuRef(); });
}

std::string MenuPath(MenuRef item) {
    const MenuItem& found = *FindMenu(item);
    const std::string menus = found.parent ? MenuPath(found.parent) : "";
    return menus.empty() ? found.Name() : menus + " > " + found.Name();
}

std::string MenuHelp(MenuRef item) {
    constexpr int32_t kAreas[] = {1, 3}; // modules use either
    if (const PropertyList* filter = FindPropertyList(FindMenu(item)->filter)) return filter->help;
    if (!FindMenu(item)->owner) return {};
    const StatusLineStays stays;
    for (const int32_t area : kAreas) ShowHelpText("", area);
    SendMenuMessage(kMsgShowMenuCommandHelp, item);
    const std::string help = StatusLineText(kAreas[0]);
    return help.empty() ? StatusLineText(kAreas[1]) : help;
}

std::vector<MenuRef> MenuCommands() {
    std::vector<MenuRef> commands;
    Collect(MenuBar(), commands);
    return commands;
}

void UpdateMenu(MenuRef menu) {
    Update(menu);
    if (!IsMenuItemEnabled(menu)) return;
    for (const MenuRef item : std::vector<MenuRef>(FindMenu(menu)->items))
        if (FindMenu(item)) UpdateMenu(item);
}

// An item that stays keeps its reference, as somebody may be about to choose it.
void ListInMenu(const std::string& path, std::function<std::vector<ListedItem>()> list) {
    FindMenu(MenuAt(path))->update = [list = std::move(list)](MenuRef menu) {
        std::vector<MenuRef> former = FindMenu(menu)->items;
        for (const ListedItem& listed : list()) {
            const std::string text = MenuText(listed.text);
            const auto same =
                std::ranges::find_if(former, [&](MenuRef item) { return FindMenu(item)->text == text; });
            const MenuRef item = same == former.end() ? CreateMenuItem(text.c_str(), 0, 0) : *same;
            if (same != former.end()) former.erase(same);
            InsertMenuItem(menu, item, 0);
            CheckMenuItem(item, listed.isChecked);
            SetMenuItemEnabled(item, listed.isEnabled);
            FindMenu(item)->run = [run = listed.run](const MenuItem&) { run(); };
        }
        std::ranges::for_each(former, DisposeMenu);
    };
}

void DropMenuCommandsOf(OwnerCode owner) {
    DropItemsOf(owner, MenuBar());
    DropShortcutsOf(owner);
}

bool ChooseMenuCommand(MenuRef item) {
    return Choose(item, false);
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
    procs.RepeatLastCommand = RepeatLastCommand;
    procs.GetAgainText = GetAgainText;
}
