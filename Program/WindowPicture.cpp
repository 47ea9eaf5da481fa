#include "Program/WindowPicture.h"

#include "Core/API/Dialogs.h"
#include "Platform/Windows/User.h"
#include "Program/Program.h"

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
} // namespace

WindowPicture::WindowPicture(const std::string& target) : target(target) {
    user = person::SetReaction([this](HWND window) { return user(window) || Take(window); });
}

WindowPicture::~WindowPicture() {
    person::SetReaction(user);
}

bool WindowPicture::Take(HWND window) {
    if (isOpen) return false;
    isOpen = true;
    isSaved = target.ends_with(".png") && SaveWindowPicture(window, target.c_str());
    figures = FiguresIn(window);
    return person::Click(window, kCancelItem); // without such a button it is accepted
}

void WindowPicture::Check(const std::string& name) const {
    if (!isOpen) throw Failure(name + " shows no window.");
    if (!target.ends_with(".png"))
        throw Failure(name + " shows a window, which is saved as a PNG picture: " + target +
                      " must end with .png.");
    if (!isSaved) throw Failure("The file " + target + " can't be written.");
}

void WindowPicture::PrintFigures() const {
    std::fputs(figures.c_str(), stdout);
}
