#include "Program/WindowPicture.h"

#include "Core/API/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Windows/User.h"
#include "Program/Program.h"

#include <algorithm>
#include <cstdio>

namespace {
std::string FiguresIn(HWND window) {
    std::string figures, name;
    for (HWND item = GetWindow(window, GW_CHILD); item; item = GetWindow(item, GW_HWNDNEXT)) {
        char text[100];
        GetWindowTextA(item, text, sizeof text);
        if (!name.empty() && *text && IsWindowVisible(item)) figures += name + ' ' + text + '\n';
        name = std::string(text).ends_with(":") ? text : "";
    }
    return figures;
}

std::vector<HWND> OpenWindows() {
    std::vector<HWND> windows = WindowsIn(GetDesktopWindow());
    std::erase_if(windows, [](HWND window) { return GetAncestor(window, GA_ROOT) != window; });
    return windows;
}
} // namespace

WindowPicture::WindowPicture(const std::string& target) : target(target), before(OpenWindows()) {
    user = person::SetReaction([this](HWND window) { return user(window) || Take(window); });
}

WindowPicture::~WindowPicture() {
    person::SetReaction(user);
}

void WindowPicture::Save(HWND window) {
    isOpen = true;
    if (target.ends_with(".png")) file.emplace(target);
    isSaved = file && SaveWindowPicture(window, file->Path().c_str());
    figures = FiguresIn(window);
}

void WindowPicture::TakePalette() {
    constexpr int kUntilItShowsTheSelection = 100; // milliseconds
    person::Wait(kUntilItShowsTheSelection);
    for (const HWND window : OpenWindows())
        if (!isOpen && !std::ranges::count(before, window)) Save(window);
}

bool WindowPicture::Take(HWND window) {
    if (isOpen) return false;
    Save(window);
    return person::Click(window, kCancelItem); // without such a button it is accepted
}

void WindowPicture::PutInPlace(const std::string& name) {
    if (!isOpen) throw Failure(name + " shows no window.");
    if (!target.ends_with(".png"))
        throw Failure(name + " shows a window, which is saved as a PNG picture: " + target +
                      " must end with .png.");
    if (!isSaved) throw Failure("The file " + target + " can't be written.");
    file->PutInPlace();
}

void WindowPicture::PrintFigures() const {
    std::fputs(figures.c_str(), stdout);
}
