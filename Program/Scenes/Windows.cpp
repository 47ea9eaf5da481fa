#include "Program/Scenes/Windows.h"

#include "Platform/Host/Tables.h"
#include "Platform/Windows/User.h"

#include <algorithm>

namespace {
// Those that are seen, each before what lies in it.
void ListWindows(HWND parent, std::vector<HWND>& windows) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!IsWindowVisible(child)) continue;
        windows.push_back(child);
        ListWindows(child, windows);
    }
}

std::string ClassOf(HWND window) {
    char name[64] = {};
    GetClassNameA(window, name, sizeof name);
    return name;
}

bool IsPlainControl(HWND control) {
    const std::string kind = ClassOf(control);
    return kind == "Edit" || kind == "Button" || kind == "ComboBox";
}

struct Item {
    HWND control;
    std::string label;
    bool isLabel;
};

// An item is known by the text on it, or else by the label before it.
std::vector<Item> ItemsOf(HWND window) {
    std::vector<HWND> controls;
    ListWindows(window, controls);
    std::vector<Item> items;
    std::string label;
    for (const HWND control : controls) {
        if (ClassOf(GetParent(control)) == "ComboBox") continue;
        const std::string kind = ClassOf(control);
        const bool isFrame = kind == "Button" && (GetWindowLongA(control, GWL_STYLE) & 0xF) == BS_GROUPBOX;
        const bool isLabel = kind == "Static" || isFrame;
        if (isLabel) label = TitleOf(control);
        const bool hasText = kind == "Button" && !TitleOf(control).empty();
        items.push_back({control, hasText ? TitleOf(control) : label, isLabel});
    }
    return items;
}
} // namespace

std::string TitleOf(HWND window) {
    char text[200] = {};
    GetWindowTextA(window, text, sizeof text);
    std::string title = text;
    std::erase(title, '&');
    return title;
}

HWND FindWindowOfName(const std::string& name) {
    if (Plain(name) == "document") return host->GetDocumentWindow();
    std::vector<HWND> windows;
    ListWindows(GetDesktopWindow(), windows);
    std::vector<HWND> tops = windows;
    std::erase_if(
        tops, [](HWND window) { return GetAncestor(window, GA_ROOT) != window || TitleOf(window).empty(); });
    const std::string wanted = Plain(name);
    for (const HWND window : tops)
        if (Plain(TitleOf(window)) == wanted) return window;
    for (const HWND window : tops)
        if (Plain(TitleOf(window)).find(wanted) != std::string::npos) return window;
    for (const HWND window : windows)
        if (Plain(TitleOf(window)) == wanted || Plain(ClassOf(window)).find(wanted) != std::string::npos)
            return window;
    std::vector<std::string> names{"document"};
    std::ranges::transform(tops, std::back_inserter(names), TitleOf);
    throw Failure("No window \"" + name + "\" is open; there are: " + Listed(names) + ".");
}

HWND FindItemOfName(HWND window, const std::string& name) {
    HWND found;
    std::vector<std::string> names;
    for (const auto& [control, label, isLabel] : ItemsOf(window)) {
        const std::string number = std::to_string(GetDlgCtrlID(control));
        if (name == number) return control;
        if (isLabel) continue;
        // A slider and its field share a label; the field shows the value as the user knows it.
        const bool isBetter = !found || (ClassOf(control) == "Edit" && !IsPlainControl(found));
        if (isBetter && !label.empty() && Plain(label) == Plain(name)) found = control;
        names.push_back(label.empty() ? number : label + " (" + number + ")");
    }
    if (found) return found;
    throw Failure("There is no item \"" + name + "\" in \"" + FromHostText(TitleOf(window)) +
                  "\"; there are: " + Listed(names) + ".");
}

void SavePicture(HWND window, const std::string& path) {
    if (!path.ends_with(".png")) throw Failure("A picture is a PNG file: " + path + " must end with .png.");
    if (!SaveWindowPicture(window, path.c_str())) throw Failure("The file " + path + " can't be written.");
}
