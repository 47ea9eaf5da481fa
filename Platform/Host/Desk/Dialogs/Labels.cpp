#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Desk/Dialogs/Tips.h"

#include "Platform/Windows/User.h"

#include <algorithm>

static void AddWindowsIn(HWND parent, std::vector<HWND>& windows) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!IsWindowVisible(child)) continue;
        windows.push_back(child);
        if (ClassOf(child) != "ComboBox") AddWindowsIn(child, windows);
    }
}

std::vector<HWND> WindowsIn(HWND parent) {
    std::vector<HWND> windows;
    AddWindowsIn(parent, windows);
    return windows;
}

std::string ClassOf(HWND window) {
    char name[64] = {};
    GetClassNameA(window, name, sizeof name);
    return name;
}

std::string TextOf(HWND window) {
    char text[200] = {};
    GetWindowTextA(window, text, sizeof text);
    std::string plain = text;
    std::erase(plain, '&');
    plain.erase(0, plain.find_first_not_of(' '));
    plain.erase(plain.find_last_not_of(" :.=") + 1);
    return plain;
}

// What stands behind a field.
static bool IsUnit(const std::string& text) {
    return text == "%" || text == "\xB0" || text == "o";
}

// Fields that stand in a row behind one label are "Input Levels", "Input Levels 2" ..., and those without any
// go by the window's title. Buttons and lists with a picture alone are known by their tips.
static void NameTheRest(HWND window, std::vector<LabelledItem>& items) {
    std::string row = TextOf(window);
    int place = 0;
    for (auto& [control, name] : items) {
        const std::string kind = ClassOf(control);
        if (!name.empty()) {
            row = kind == "Edit" ? name : "";
            place = 1;
        } else if (std::string tip = TipOf(control); !tip.empty()) {
            name = std::move(tip);
        } else if (kind == "Edit" && !row.empty()) {
            name = row + ' ' + std::to_string(++place);
        }
    }
}

std::vector<LabelledItem> LabelledItems(HWND window) {
    std::vector<LabelledItem> items;
    std::string label, group;
    RECT checkBox{}; // that gave the label
    size_t firstOfLabel = 0;
    const auto begin = [&](const std::string& text) {
        label = text;
        firstOfLabel = items.size();
        checkBox = {};
    };
    for (const HWND control : WindowsIn(window)) {
        const std::string kind = ClassOf(control);
        const LONG style = GetWindowLongA(control, GWL_STYLE) & 0xF;
        if (kind == "Static" && IsUnit(TextOf(control))) continue;
        if (kind == "Static" || (kind == "Button" && style == BS_GROUPBOX)) {
            begin(TextOf(control));
            if (kind == "Button") group = label;
        } else if (kind == "Button") {
            std::string name = TextOf(control);
            if (!group.empty() && !name.empty() && std::ranges::count(items, name, &LabelledItem::name))
                name = group + ' ' + name; // one of another group is called so, too
            items.push_back({control, name});
            if (style != BS_3STATE) continue;
            begin(TextOf(control) + " value");
            GetWindowRect(control, &checkBox);
        } else {
            if (!IsRectEmpty(&checkBox)) {
                // A list that stands below a check box, and isn't indented, has nothing to do with it;
                // neither has a field whose tip calls it something else.
                RECT place;
                GetWindowRect(control, &place);
                if (kind == "ComboBox" && !group.empty() && place.top >= checkBox.bottom &&
                    place.left <= checkBox.left)
                    begin(group);
                else if (kind == "Edit" && !TipOf(control).empty())
                    begin("");
            }
            const auto holder = std::find_if(items.begin() + ptrdiff_t(firstOfLabel), items.end(),
                                             [&](const LabelledItem& item) { return item.name == label; });
            const bool isTaken = holder != items.end(), isField = kind == "Edit" || kind == "ComboBox";
            if (isTaken && isField) holder->name.clear();
            items.push_back({control, !isTaken || isField ? label : ""});
            if (isField) begin("");
        }
    }
    NameTheRest(window, items);
    return items;
}
