#include "Program/Scenes/Windows.h"

#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Desk/Frame/Frame.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Program/StagedFile.h"

#include <algorithm>

HWND FindWindowOfName(const std::string& name) {
    if (Plain(name) == "document") return host->GetDocumentWindow();
    const std::vector<HWND> windows = WindowsIn(GetDesktopWindow());
    std::vector<HWND> tops = windows;
    std::erase_if(
        tops, [](HWND window) { return GetAncestor(window, GA_ROOT) != window || TextOf(window).empty(); });
    // The name of a document's file may hold that of a palette.
    std::stable_partition(tops.begin(), tops.end(),
                          [](HWND window) { return ClassOf(window) != "OrvaneDocument"; });
    const std::string wanted = Plain(name);
    for (const HWND window : tops)
        if (Plain(TextOf(window)) == wanted) return window;
    for (const HWND window : tops)
        if (Plain(TextOf(window)).find(wanted) != std::string::npos) return window;
    for (const HWND window : windows)
        if (Plain(ClassOf(window)).find(wanted) != std::string::npos) return window;
    std::vector<std::string> names{"document"};
    std::ranges::transform(tops, std::back_inserter(names), TextOf);
    throw Failure("No window \"" + name + "\" is open; there are: " + Listed(names) + ".");
}

HWND FindItemOfName(HWND window, const std::string& name) {
    std::vector<std::string> names;
    for (const auto& [control, label] : LabelledItems(window)) {
        const std::string number = std::to_string(GetDlgCtrlID(control));
        if (name == number || (!label.empty() && Plain(label) == Plain(name))) return control;
        // The pages of a palette have no number.
        if (number != "0") names.push_back(label.empty() ? number : label + " (" + number + ")");
    }
    for (const HWND label : WindowsIn(window))
        if (name == std::to_string(GetDlgCtrlID(label))) return label;
    throw Failure("There is no item \"" + name + "\" in \"" + FromHostText(TextOf(window)) +
                  "\"; there are: " + Listed(names) + ".");
}

void SizeWindow(HWND window, PathPoint size) {
    constexpr double kLongestSide = 10000;
    if (size.x < 1 || size.y < 1 || size.x > kLongestSide || size.y > kLongestSide)
        throw Failure("The sides of a window have 1 to 10000 pixels.");
    if (window == host->GetDocumentWindow()) return SizeDocument(int(size.x), int(size.y));
    const bool isLimited = GetWindowLongA(window, GWL_STYLE) & WS_THICKFRAME;
    const bool isModal = !IsWindowEnabled(hostGlobals->mainWindow);
    if (isModal && !isLimited) throw Failure("The size of this dialog can't be changed.");
    host->SetWindowSize(window, int(size.x), int(size.y));
    RECT area;
    GetClientRect(window, &area);
    if (isLimited && (area.right != LONG(size.x) || area.bottom != LONG(size.y)))
        throw Failure("The window doesn't take that size; the nearest is " + std::to_string(area.right) +
                      ',' + std::to_string(area.bottom) + '.');
}

void SavePicture(HWND window, const std::string& path) {
    if (!path.ends_with(".png")) throw Failure("A picture is a PNG file: " + path + " must end with .png.");
    PaintForPicture();
    WriteStaged(path, [&](const std::string& staged) {
        return window == hostGlobals->mainWindow ? SaveMainWindowPicture(staged.c_str())
                                                 : SaveWindowPicture(window, staged.c_str());
    });
}
