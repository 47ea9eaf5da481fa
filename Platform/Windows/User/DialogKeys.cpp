#include "Platform/Windows/User/Controls.h"
#include "Platform/Windows/User/Dialog.h"

#include <algorithm>
#include <cctype>
#include <cstring>

using namespace user;

namespace {
// The controls that the Tab key goes through, those in pages too.
void Collect(const Window& window, std::vector<HWND>& controls) {
    for (const Window* child : window.children) {
        if (!child->Has(WS_VISIBLE) || child->Has(WS_DISABLED)) continue;
        if (child->extendedStyle & WS_EX_CONTROLPARENT)
            Collect(*child, controls);
        else
            controls.push_back(child->handle);
    }
}

std::vector<HWND> ControlsOf(HWND dialog) {
    std::vector<HWND> controls;
    if (const Window* window = Find(dialog)) Collect(*window, controls);
    return controls;
}

LRESULT DialogCode(HWND control, const MSG* message = nullptr) {
    return SendMessageA(control, WM_GETDLGCODE, message ? message->wParam : 0, LPARAM(message));
}

// The control of the dialog that a window is, or lies in, as the edit part of a combo box does.
HWND ControlWith(HWND dialog, HWND handle) {
    const std::vector<HWND> controls = ControlsOf(dialog);
    for (const Window* window = Find(handle); window; window = window->parent)
        if (std::find(controls.begin(), controls.end(), window->handle) != controls.end())
            return window->handle;
    return {};
}

void MoveFocus(HWND dialog, HWND control) {
    if (!control) return;
    SetFocus(control);
    if (DialogCode(control) & DLGC_HASSETSEL) SendMessageA(control, EM_SETSEL, 0, -1);
    MarkDefaultButton(dialog);
}

void MoveInGroup(HWND dialog, bool previous) {
    const HWND focus = GetFocus(), next = GetNextDlgGroupItem(dialog, focus, previous);
    if (next == focus) return;
    MoveFocus(dialog, next);
    // Going to a radio button chooses it.
    if ((DialogCode(next) & DLGC_RADIOBUTTON) && SendMessageA(next, BM_GETCHECK, 0, 0) != BST_CHECKED)
        SendMessageA(next, BM_CLICK, 0, 0);
}

bool IsPushButton(HWND control) {
    return DialogCode(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

// The button with the focus, or else the dialog's own.
int DefaultIn(HWND dialog) {
    if (IsPushButton(GetFocus()) && IsChild(dialog, GetFocus())) return GetDlgCtrlID(GetFocus());
    return DefaultId(dialog);
}

void PressDefault(HWND dialog) {
    const int id = DefaultIn(dialog);
    const HWND button = GetDlgItem(dialog, id);
    if (!button || IsWindowEnabled(button))
        SendMessageA(dialog, WM_COMMAND, WPARAM(MAKELPARAM(id, BN_CLICKED)), LPARAM(ToWord(button)));
}

char MarkedLetter(HWND control) {
    char text[256];
    GetWindowTextA(control, text, sizeof text);
    for (const char* mark = std::strchr(text, '&'); mark && mark[1]; mark = std::strchr(mark + 2, '&'))
        if (mark[1] != '&') return char(std::tolower(uint8_t(mark[1])));
    return 0;
}

// A letter that is underlined in a control's text presses the button, or goes to the control after a label.
bool PressLetter(HWND dialog, char letter) {
    const std::vector<HWND> controls = ControlsOf(dialog);
    for (size_t i = 0; i < controls.size(); i++) {
        const LRESULT code = DialogCode(controls[i]);
        const bool isLabel = code & DLGC_STATIC;
        if ((!isLabel && !(code & DLGC_BUTTON)) || MarkedLetter(controls[i]) != std::tolower(uint8_t(letter)))
            continue;
        if (!isLabel) {
            MoveFocus(dialog, controls[i]);
            SendMessageA(controls[i], BM_CLICK, 0, 0);
        } else if (i + 1 < controls.size()) {
            MoveFocus(dialog, controls[i + 1]);
        }
        return true;
    }
    return false;
}

// Answers whether the key had a meaning for the dialog.
bool PressKey(HWND dialog, int key, LRESULT code) {
    switch (key) {
    case VK_TAB:
        if (code & DLGC_WANTTAB) return false;
        MoveFocus(dialog, GetNextDlgTabItem(dialog, GetFocus(), GetKeyState(VK_SHIFT) < 0));
        return true;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        if (code & DLGC_WANTARROWS) return false;
        MoveInGroup(dialog, key == VK_LEFT || key == VK_UP);
        return true;
    case VK_ESCAPE: {
        const HWND cancel = GetDlgItem(dialog, IDCANCEL);
        if (!cancel || IsWindowEnabled(cancel))
            SendMessageA(dialog, WM_COMMAND, IDCANCEL, LPARAM(ToWord(cancel)));
        return true;
    }
    case VK_RETURN:
        PressDefault(dialog);
        return true;
    default:
        return false;
    }
}
} // namespace

int user::DefaultId(HWND dialog) {
    const LRESULT answer = SendMessageA(dialog, DM_GETDEFID, 0, 0);
    return HIWORD(uintptr_t(answer)) == DC_HASDEFID ? int(LOWORD(uintptr_t(answer))) : int(IDOK);
}

void user::MarkDefaultButton(HWND dialog) {
    const HWND marked = GetDlgItem(dialog, DefaultIn(dialog));
    for (const HWND control : ControlsOf(dialog)) {
        const LRESULT code = DialogCode(control);
        if ((code & DLGC_DEFPUSHBUTTON) && control != marked)
            SendMessageA(control, BM_SETSTYLE, BS_PUSHBUTTON, TRUE);
        if ((code & DLGC_UNDEFPUSHBUTTON) && control == marked)
            SendMessageA(control, BM_SETSTYLE, BS_DEFPUSHBUTTON, TRUE);
    }
}

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    std::vector<HWND> controls = ControlsOf(dialog);
    if (previous) std::reverse(controls.begin(), controls.end());
    const auto current = std::find(controls.begin(), controls.end(), ControlWith(dialog, control));
    // Those after the current one come first.
    if (current != controls.end()) std::rotate(controls.begin(), current + 1, controls.end());
    const auto next = std::find_if(controls.begin(), controls.end(), [](HWND candidate) {
        return GetWindowLongA(candidate, GWL_STYLE) & WS_TABSTOP;
    });
    return next == controls.end() ? HWND() : *next;
}

HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous) {
    const Window* window = Find(ControlWith(dialog, control));
    if (!window) return control;
    // A group goes from a control with the style to the one before the next such.
    const std::vector<Window*>& siblings = window->parent->children;
    auto first = std::find(siblings.begin(), siblings.end(), window);
    auto last = first + 1;
    while (first != siblings.begin() && !(*first)->Has(WS_GROUP)) --first;
    while (last != siblings.end() && !(*last)->Has(WS_GROUP)) ++last;
    std::vector<HWND> group;
    for (auto member = first; member != last; ++member)
        if (*member == window || ((*member)->Has(WS_VISIBLE) && !(*member)->Has(WS_DISABLED) &&
                                  !(DialogCode((*member)->handle) & DLGC_STATIC)))
            group.push_back((*member)->handle);
    const size_t place = size_t(std::find(group.begin(), group.end(), window->handle) - group.begin());
    return group[(place + (previous ? group.size() - 1 : 1)) % group.size()];
}

BOOL IsDialogMessageA(HWND dialog, MSG* message) {
    const WindowsStay stay;
    if (!IsWindow(dialog) || (message->hwnd != dialog && !IsChild(dialog, message->hwnd))) return FALSE;
    const LRESULT code = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST
                             ? DialogCode(message->hwnd, message)
                             : 0;
    switch (message->message) {
    case WM_KEYDOWN:
        if (!(code & DLGC_WANTMESSAGE) && PressKey(dialog, int(message->wParam), code)) return TRUE;
        break;
    case WM_CHAR:
        if (code & (DLGC_WANTCHARS | DLGC_WANTMESSAGE)) break;
        PressLetter(dialog, char(message->wParam));
        return TRUE;
    case WM_SYSCHAR:
        if (PressLetter(dialog, char(message->wParam))) return TRUE;
        break;
    default:
        break;
    }
    TranslateMessage(message);
    DispatchMessageA(message);
    if (message->message == WM_LBUTTONDOWN) MarkDefaultButton(dialog);
    return TRUE;
}
