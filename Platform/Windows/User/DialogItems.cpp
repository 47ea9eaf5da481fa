#include "Platform/Windows/User/Controls.h"
#include "Platform/Windows/User/Dialog.h"

#include <algorithm>
#include <charconv>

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

BOOL SetDlgItemTextA(HWND dialog, int id, const char* text) {
    return SetWindowTextA(GetDlgItem(dialog, id), text);
}

UINT GetDlgItemTextA(HWND dialog, int id, char* text, int size) {
    return UINT(GetWindowTextA(GetDlgItem(dialog, id), text, size));
}

UINT GetDlgItemInt(HWND dialog, int id, BOOL* isNumber, BOOL isSigned) {
    char text[32];
    const char* start = text;
    const char* end = text + GetDlgItemTextA(dialog, id, text, sizeof text);
    while (start < end && *start == ' ') start++;
    int64_t value = 0;
    const std::from_chars_result result = std::from_chars(start, end, value);
    const bool fits = isSigned ? value == int(value) : value == UINT(value);
    const bool isGood = result.ec == std::errc() && result.ptr == end && fits;
    if (isNumber) *isNumber = isGood;
    return isGood ? UINT(value) : 0;
}

BOOL CheckDlgButton(HWND dialog, int id, UINT check) {
    SendDlgItemMessageA(dialog, id, BM_SETCHECK, check, 0);
    return TRUE;
}

UINT IsDlgButtonChecked(HWND dialog, int id) {
    return UINT(SendDlgItemMessageA(dialog, id, BM_GETCHECK, 0, 0));
}
