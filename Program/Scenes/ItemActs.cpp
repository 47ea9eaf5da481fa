// What `answer` and `in` do in a dialog, a palette or a pop-up menu.
#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Windows.h"

#include <algorithm>

namespace {
struct Scope {
    Player& player;
    HWND window;
};

void Check(bool isDone, const std::string& what) {
    if (!isDone) throw Failure(what);
}

std::string IsDimmed(const std::string& item) {
    return '"' + item +
           "\" is dimmed: something else in the window wakes it, and \"picture FILE.png\" shows what there "
           "is.";
}

// Also in the menus that hang from it; the name may tell the way there.
std::optional<UINT> FindCommand(HMENU menu, const std::string& way, const std::string& name,
                                std::vector<std::string>& names) {
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        char text[256] = {};
        GetMenuStringA(menu, UINT(i), text, sizeof text, MF_BYPOSITION);
        std::string shown = std::string(text).substr(0, std::string(text).find('\t'));
        std::erase(shown, '&');
        if (const HMENU below = GetSubMenu(menu, i)) {
            if (const auto found = FindCommand(below, way + shown + " > ", name, names)) return found;
        } else if (!shown.empty()) {
            if (Plain(shown) == Plain(name) || Plain(way + shown) == Plain(name))
                return GetMenuItemID(menu, i);
            names.push_back(way + shown);
        }
    }
    return {};
}

void ChooseFromMenu(HMENU menu, const std::string& name) {
    std::vector<std::string> names;
    std::optional<UINT> command = FindCommand(menu, "", name, names);
    for (int i = 0; !command && i < GetMenuItemCount(menu); ++i)
        if (name == std::to_string(i + 1)) command = GetMenuItemID(menu, i);
    if (!command && Plain(name) == "cancel") return;
    Check(command.has_value(),
          "There is no item \"" + name + "\" in the menu; there are: " + Listed(names) + ".");
    Check(person::ChooseMenuItem(int(*command)), '"' + name + "\" is dimmed.");
}

// The buttons of tool bars are no windows; they go by the numbers of their commands.
bool PressToolButton(HWND window, const std::string& name) {
    const int command = std::atoi(name.c_str());
    for (const HWND bar : WindowsIn(window)) {
        RECT place;
        if (name != std::to_string(command) || ClassOf(bar) != "ToolbarWindow32" ||
            !SendMessageA(bar, TB_GETRECT, WPARAM(command), reinterpret_cast<LPARAM>(&place)))
            continue;
        Check(SendMessageA(bar, TB_ISBUTTONENABLED, WPARAM(command), 0), IsDimmed(name));
        Check(person::ClickAt(bar, {(place.left + place.right) / 2, (place.top + place.bottom) / 2}),
              '"' + name + "\" can't be reached.");
        return true;
    }
    return false;
}

// A field and a button may have the same label.
HWND FindItemOfClass(HWND window, const char* preferred, const std::string& name) {
    for (const auto& [control, label] : LabelledItems(window))
        if (ClassOf(control) == preferred && !label.empty() && Plain(label) == Plain(name)) return control;
    return FindItemOfName(window, name);
}

void Press(const Scope& scope, const Words& words) {
    if (const HMENU menu = person::ShownMenu(scope.window)) return ChooseFromMenu(menu, words[0]);
    if (PressToolButton(scope.window, words[0])) return;
    const HWND item = FindItemOfClass(scope.window, "Button", words[0]);
    RECT area;
    GetClientRect(item, &area);
    Check(person::ClickAt(item, {area.right / 2, area.bottom / 2}), IsDimmed(words[0]));
}

void Set(const Scope& scope, const std::string& name, const std::string& value) {
    const HWND item = FindItemOfClass(scope.window, "Edit", name);
    const std::string text = ToHostText(value);
    const LRESULT row =
        SendMessageA(item, LB_GETCOUNT, 0, 0) > 0
            ? SendMessageA(item, LB_FINDSTRINGEXACT, WPARAM(-1), reinterpret_cast<LPARAM>(text.c_str()))
            : LB_ERR;
    if (row >= 0)
        Check(person::ChooseRow(GetParent(item), GetDlgCtrlID(item), int(row)), IsDimmed(name));
    else if (const std::string problem = GiveItemValue(item, name, text); !problem.empty())
        throw Failure(IsWindowEnabled(item) ? FromHostText(problem) : IsDimmed(name));
}

// One value may wake the item of another, so they may come in any order.
void SetTogether(const Scope& scope, Words settings) {
    const auto nameIn = [](const std::string& setting) { return setting.substr(0, setting.find('=')); };
    const auto set = [&](const std::string& setting) {
        Check(IsWindow(scope.window), "The window has closed before \"" + setting + "\".");
        Set(scope, nameIn(setting), setting.substr(setting.find('=') + 1));
        person::Work();
    };
    for (size_t before = settings.size() + 1; settings.size() < before;) {
        before = settings.size();
        Words dimmed;
        for (const std::string& setting : settings)
            if (IsWindowEnabled(FindItemOfClass(scope.window, "Edit", nameIn(setting))))
                set(setting);
            else
                dimmed.push_back(setting);
        settings = dimmed;
    }
    std::ranges::for_each(settings, set); // says that it is dimmed
}

bool ClickTab(HWND window, const std::string& name, std::vector<std::string>& names) {
    for (LRESULT i = 0; i < SendMessageA(window, TCM_GETITEMCOUNT, 0, 0); ++i) {
        char text[100] = {};
        TCITEMA tab{};
        tab.mask = TCIF_TEXT;
        tab.pszText = text;
        tab.cchTextMax = sizeof text;
        RECT place{};
        SendMessageA(window, TCM_GETITEM, WPARAM(i), reinterpret_cast<LPARAM>(&tab));
        SendMessageA(window, TCM_GETITEMRECT, WPARAM(i), reinterpret_cast<LPARAM>(&place));
        if (Plain(text) == Plain(name) || name == std::to_string(i + 1))
            return person::ClickAt(window, {(place.left + place.right) / 2, (place.top + place.bottom) / 2});
        names.push_back(text);
    }
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (IsWindowVisible(child) && ClickTab(child, name, names)) return true;
    return false;
}

void Tab(const Scope& scope, const Words& words) {
    std::vector<std::string> names;
    if (!ClickTab(scope.window, words[0], names))
        throw Failure("There is no tab \"" + words[0] + "\"; there are: " + Listed(names) + ".");
}

// What gets a press there: the frames of groups let it through.
HWND ChildAt(HWND parent, POINT onScreen) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        RECT area;
        GetWindowRect(child, &area);
        const LPARAM place = MAKELPARAM(onScreen.x, onScreen.y);
        if (PtInRect(&area, onScreen) && IsWindowVisible(child) &&
            SendMessageA(child, WM_NCHITTEST, 0, place) != HTTRANSPARENT)
            return child;
    }
    return {};
}

// Pixels of the item that is named first, or else of the window; after the word "page" points of the page.
std::vector<person::Place> PlacesIn(const Scope& scope, const Words& words, bool onlyPoints = false) {
    const bool namesItem = words[0].find(',') == std::string::npos;
    const HWND item = namesItem ? FindItemOfName(scope.window, words[0]) : scope.window;
    Check(onlyPoints || IsWindowEnabled(item), IsDimmed(words[0]));
    std::vector<person::Place> places;
    bool isOnPage = false;
    for (size_t i = namesItem; i < words.size(); ++i) {
        if (words[i] == "page") {
            isOnPage = true;
            continue;
        }
        const PathPoint place = PlaceOf(words[i]);
        places.push_back(isOnPage ? InView(place) : person::Place{item, place.x, place.y});
    }
    Check(!places.empty(), "A place is missing, such as 10,20.");
    // What lies at the first place gets the press.
    for (person::Place& first = places.front();;) {
        POINT point{LONG(first.x), LONG(first.y)};
        ClientToScreen(first.window, &point);
        const HWND child = ChildAt(first.window, point);
        if (!child) return places;
        ScreenToClient(child, &point);
        first = {child, double(point.x), double(point.y)};
    }
}

template <int kClicks, person::Button kButton = person::kLeftButton>
void Click(const Scope& scope, const Words& words) {
    QueueClicks(PlacesIn(scope, words, kClicks == 0).front(), kClicks, kButton);
}

void Close(const Scope& scope, const Words&) {
    const HWND top = GetAncestor(scope.window, GA_ROOT);
    Check(top != hostGlobals->mainWindow, "The application ends with the scene.");
    Check(GetWindowLongA(top, GWL_STYLE) & WS_SYSMENU, "The window can't be closed by hand.");
    SendMessageA(top, WM_SYSCOMMAND, SC_CLOSE, 0);
}

HWND WindowBeside(const std::string& name) {
    try {
        return FindWindowOfName(name);
    } catch (const Failure& error) {
        throw Failure(error.what() +
                      std::string(" To press an item, end the words of an act with a semicolon."));
    }
}

const struct ItemAct {
    const char* name;
    const char* words;
    size_t fewest;
    void (*play)(const Scope& scope, const Words& words);
} kItemActs[] = {
    {"press", "ITEM", 1, Press},
    {"tab", "NAME", 1, Tab},
    {"move", "[ITEM] X,Y", 1, Click<0>},
    {"click", "[ITEM] X,Y", 1, Click<1>},
    {"double", "[ITEM] X,Y", 1, Click<2>},
    {"context", "[ITEM] X,Y", 1, Click<1, person::kRightButton>},
    {"drag", "[ITEM] X,Y X,Y ... [page X,Y]", 2,
     [](const Scope& scope, const Words& words) { QueueDrag(PlacesIn(scope, words)); }},
    {"key", "NAME", 1, [](const Scope&, const Words& words) { std::ranges::for_each(words, QueueKeys); }},
    {"hold", "KEY", 1, [](const Scope& scope, const Words& words) { HoldKeys(scope.player, words, true); }},
    {"release", "KEY", 1,
     [](const Scope& scope, const Words& words) { HoldKeys(scope.player, words, false); }},
    {"type", "\"TEXT\"", 1,
     [](const Scope&, const Words& words) {
         if (const std::string problem = QueueText(ToHostText(words[0])); !problem.empty())
             throw Failure(problem);
     }},
    {"rest", "MS", 1,
     [](const Scope&, const Words& words) { person::Wait(int(NumberOf(words[0], 0, 60000))); }},
    {"size", "W,H", 1,
     [](const Scope& scope, const Words& words) {
         SizeWindow(GetAncestor(scope.window, GA_ROOT), PlaceOf(words[0]));
     }},
    {"close", "", 0, Close},
    {"picture", "FILE.png [WINDOW]", 1,
     [](const Scope& scope, const Words& words) {
         host->RefreshDocumentWindow();
         SavePicture(words.size() > 1 ? WindowBeside(words[1]) : scope.window,
                     scope.player.FileToWrite(words[0]));
     }},
};
} // namespace

// A word that is no act sets an item, or presses one.
void DoInWindow(Player& player, HWND window, const Words& acts) {
    const Scope scope{player, window};
    for (auto word = acts.begin(); word != acts.end();) {
        if (*word == kThen) {
            ++word;
            continue;
        }
        Check(IsWindow(window), "The window has closed before \"" + *word + "\".");
        const ItemAct* const act = std::ranges::find(kItemActs, *word, &ItemAct::name);
        if (act != std::end(kItemActs)) {
            const Words words(word + 1, std::find(word, acts.end(), kThen));
            Check(words.size() >= act->fewest, std::string("It is: ") + act->name + " " + act->words);
            act->play(scope, words);
            word += ptrdiff_t(words.size());
        } else if (const auto isSetting =
                       [](const std::string& each) { return each.find('=') != std::string::npos; };
                   isSetting(*word)) {
            const auto end = std::find_if_not(word, acts.end(), isSetting);
            SetTogether(scope, {word, end});
            word = end - 1;
        } else {
            Press(scope, {*word});
        }
        ++word;
        person::Work();
    }
}
