#include "Platform/Windows/User/Controls.h"
#include "Platform/Windows/User/Dialog.h"

#include <algorithm>

using namespace user;

HWND GetDlgItem(HWND dialog, int id) {
    const Window* window = Find(dialog);
    if (!window) return {};
    const auto control = std::find_if(window->children.begin(), window->children.end(),
                                      [&](const Window* child) { return child->id == id; });
    return control == window->children.end() ? HWND() : (*control)->handle;
}

int GetDlgCtrlID(HWND control) {
    const Window* window = Find(control);
    return window ? window->id : 0;
}

LRESULT SendDlgItemMessageA(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendMessageA(GetDlgItem(dialog, id), message, wParam, lParam);
}
