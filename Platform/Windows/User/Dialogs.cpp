#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Modules/Resources.h"
#include "Platform/Windows/User/Dialog.h"
#include "Platform/Windows/User/DialogTemplate.h"
#include "Platform/Windows/User/Look.h"

#include <algorithm>

using namespace user;

namespace {
SIZE UnitsOf(HFONT font) {
    const TextMeasure measure(font);
    const int letters = int(measure.Extent("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz").cx);
    return {(letters / 26 + 1) / 2, measure.LineHeight()};
}

RECT ToPixels(SIZE units, int x, int y, int width, int height) {
    const int left = MulDiv(x, units.cx, 4), top = MulDiv(y, units.cy, 8);
    return {left, top, left + MulDiv(width, units.cx, 4), top + MulDiv(height, units.cy, 8)};
}

void ChooseFont(DialogState& state, const DialogTemplate& dialog) {
    if (dialog.pointSize > 0) {
        const int height = -MulDiv(dialog.pointSize, gdi::kPixelsPerInch, 72);
        state.font = CreateFontA(height, 0, 0, 0, dialog.weight, dialog.italic, FALSE, FALSE, DEFAULT_CHARSET,
                                 0, 0, 0, 0, dialog.face.c_str());
        state.ownsFont = true;
    } else {
        state.font = HFONT(GetStockObject(SYSTEM_FONT));
    }
    state.units = UnitsOf(state.font);
}

// Template places are in the owner's client area. No part of the dialog lies outside the screen.
RECT PlaceOnScreen(const DialogTemplate& dialog, RECT frame, HWND owner) {
    const int width = frame.right - frame.left, height = frame.bottom - frame.top;
    const int screenWidth = GetSystemMetrics(SM_CXSCREEN), screenHeight = GetSystemMetrics(SM_CYSCREEN);
    POINT place{frame.left, frame.top};
    if (dialog.style & DS_CENTER)
        place = {(screenWidth - width) / 2, (screenHeight - height) / 2};
    else if (!(dialog.style & DS_ABSALIGN))
        ClientToScreen(owner, &place);
    place.x = std::clamp<int>(place.x, 0, std::max(0, screenWidth - width));
    place.y = std::clamp<int>(place.y, 0, std::max(0, screenHeight - height));
    return {place.x, place.y, place.x + width, place.y + height};
}

HWND CreateFrame(HINSTANCE instance, const DialogTemplate& dialog, SIZE units, HWND parent) {
    RECT frame = ToPixels(units, dialog.x, dialog.y, dialog.width, dialog.height);
    const HMENU menu = dialog.menu.empty() ? HMENU() : LoadMenuA(instance, dialog.menu.c_str());
    AdjustWindowRectEx(&frame, dialog.style, bool(menu), dialog.extendedStyle);
    if (dialog.style & WS_CHILD) {
        OffsetRect(&frame, -frame.left + MulDiv(dialog.x, units.cx, 4),
                   -frame.top + MulDiv(dialog.y, units.cy, 8));
    } else {
        frame = PlaceOnScreen(dialog, frame, parent);
    }
    const char* className = dialog.className.empty() ? "#32770" : dialog.className.c_str();
    return CreateWindowExA(dialog.extendedStyle, className, dialog.text.c_str(),
                           dialog.style & ~DWORD(WS_VISIBLE), frame.left, frame.top, frame.right - frame.left,
                           frame.bottom - frame.top, parent, menu, instance, nullptr);
}

// Fields have a sunken edge in dialogs, where their templates ask for a line.
void SinkBorder(const DialogItemTemplate& item, DWORD& style, DWORD& extendedStyle) {
    if ((item.className != "Edit" && item.className != "ListBox") || !(style & WS_BORDER)) return;
    style &= ~DWORD(WS_BORDER);
    extendedStyle |= WS_EX_CLIENTEDGE;
}

bool CreateItems(HINSTANCE instance, const DialogTemplate& dialog, DialogState& state, HWND window) {
    for (const DialogItemTemplate& item : dialog.items) {
        const RECT place = ToPixels(state.units, item.x, item.y, item.width, item.height);
        DWORD style = item.style | WS_CHILD, extendedStyle = item.extendedStyle | WS_EX_NOPARENTNOTIFY;
        SinkBorder(item, style, extendedStyle);
        const HWND control =
            CreateWindowExA(extendedStyle, item.className.c_str(), item.text.c_str(), style, place.left,
                            place.top, place.right - place.left, place.bottom - place.top, window,
                            HMENU(uint32_t(item.id)), instance, const_cast<std::byte*>(item.data.data()));
        if (!control) return false;
        SendMessageA(control, WM_SETFONT, ToWord(state.font), FALSE);
        if (SendMessageA(control, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON) state.defaultId = item.id;
    }
    return true;
}

void FocusFirst(HWND dialog, HWND control) {
    if (!control) return;
    if (SendMessageA(control, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL) SendMessageA(control, EM_SETSEL, 0, -1);
    if (!(GetWindowLongA(dialog, GWL_STYLE) & DS_CONTROL)) SetFocus(control);
}

HWND Create(HINSTANCE instance, std::span<const std::byte> data, HWND parent, DLGPROC procedure,
            LPARAM parameter, bool isModal) {
    const std::optional<DialogTemplate> dialog = ReadDialogTemplate(data);
    if (!dialog) return {};
    const auto state = std::make_shared<DialogState>();
    ChooseFont(*state, *dialog);
    const HWND handle = CreateFrame(instance, *dialog, state->units, parent);
    Window* window = Find(handle);
    if (!window) return {};
    state->procedure = procedure;
    state->isModal = isModal;
    window->dialog = state;
    if (!CreateItems(instance, *dialog, *state, handle)) {
        DestroyWindow(handle);
        return {};
    }
    SendMessageA(handle, WM_SETFONT, ToWord(state->font), FALSE);
    const HWND first = GetNextDlgTabItem(handle, {}, FALSE);
    const LRESULT wantsFocus = SendMessageA(handle, WM_INITDIALOG, ToWord(first), parameter);
    if (!IsWindow(handle)) return {};
    // What the program did may have made another control the first one.
    if (wantsFocus) FocusFirst(handle, GetNextDlgTabItem(handle, {}, FALSE));
    if (!state->ended && (isModal || (dialog->style & WS_VISIBLE))) ShowWindow(handle, SW_SHOW);
    if (isModal) MarkDefaultButton(handle);
    return IsWindow(handle) ? handle : HWND();
}

intptr_t Run(HINSTANCE instance, std::span<const std::byte> data, HWND owner, DLGPROC procedure,
             LPARAM parameter) {
    const HWND top = owner ? GetAncestor(owner, GA_ROOT) : HWND();
    const bool ownerWasEnabled = IsWindowEnabled(top);
    const HWND oldFocus = GetFocus();
    HWND dialog;
    std::shared_ptr<DialogState> state;
    {
        const WindowsStay stay;
        dialog = Create(instance, data, top, procedure, parameter, true);
        if (!dialog) return -1;
        state = Find(dialog)->dialog;
        if (ownerWasEnabled) {
            state->disabledOwner = top;
            EnableWindow(top, FALSE);
        }
    }
    MSG message;
    while (!state->ended && IsWindow(dialog)) {
        if (!GetMessageA(&message, {}, 0, 0)) {
            PostQuitMessage(int(message.wParam)); // for the program's own loop
            break;
        }
        if (IsDialogMessageA(dialog, &message)) continue;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    if (ownerWasEnabled) EnableWindow(top, TRUE);
    DestroyWindow(dialog);
    if (IsWindow(oldFocus) && IsWindowEnabled(top)) SetFocus(oldFocus);
    return state->result;
}
} // namespace

HWND CreateDialogParamA(HINSTANCE instance, const char* name, HWND parent, DLGPROC procedure,
                        LPARAM parameter) {
    const WindowsStay stay;
    return Create(instance, loader::FindResourceData(instance, loader::kDialog, name), parent, procedure,
                  parameter, false);
}

intptr_t DialogBoxParamA(HINSTANCE instance, const char* name, HWND owner, DLGPROC procedure,
                         LPARAM parameter) {
    return Run(instance, loader::FindResourceData(instance, loader::kDialog, name), owner, procedure,
               parameter);
}

BOOL EndDialog(HWND handle, intptr_t result) {
    const Window* window = Find(handle);
    if (!window || !window->dialog) return FALSE;
    window->dialog->ended = true;
    window->dialog->result = result;
    EnableWindow(window->dialog->disabledOwner, TRUE);
    ShowWindow(handle, SW_HIDE);
    return TRUE;
}

BOOL MapDialogRect(HWND handle, RECT* rectangle) {
    const Window* window = Find(handle);
    if (!window || !window->dialog) return FALSE;
    *rectangle = ToPixels(window->dialog->units, rectangle->left, rectangle->top,
                          rectangle->right - rectangle->left, rectangle->bottom - rectangle->top);
    return TRUE;
}

// ---- The dialogs' own procedure

namespace {
// Messages whose answer a dialog procedure gives as it is.
bool AnswersItself(UINT message) {
    return (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC) || message == WM_INITDIALOG;
}

void SaveFocus(Window& window) {
    const Window* focus = Find(GetFocus());
    if (focus && focus != &window && IsBelow(window, focus)) window.dialog->focus = focus->handle;
}

void RestoreFocus(const Window& window) {
    const HWND saved = window.dialog->focus;
    const HWND control =
        IsWindow(saved) && IsWindowVisible(saved) ? saved : GetNextDlgTabItem(window.handle, {}, FALSE);
    SetFocus(control ? control : window.handle);
}
} // namespace

LRESULT DefDlgProcA(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window || !window->dialog) return DefWindowProcA(handle, message, wParam, lParam);
    const std::shared_ptr<DialogState> state = window->dialog;
    state->messageResult = 0;
    const intptr_t answer = state->procedure ? state->procedure(handle, message, wParam, lParam) : 0;
    if (!IsWindow(handle)) return 0;
    if (answer) return AnswersItself(message) ? answer : state->messageResult;

    switch (message) {
    case WM_ERASEBKGND: {
        const HDC dc = FromWord<HDC>(wParam);
        const HBRUSH brush =
            FromWord<HBRUSH>(uintptr_t(SendMessageA(handle, WM_CTLCOLORDLG, wParam, LPARAM(ToWord(handle)))));
        RECT area;
        GetClipBox(dc, &area);
        FillRect(dc, &area, brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
        return TRUE;
    }
    case WM_SHOWWINDOW:
        if (!wParam) SaveFocus(*window);
        break;
    case WM_ACTIVATE:
        if (LOWORD(wParam) == WA_INACTIVE)
            SaveFocus(*window);
        else
            RestoreFocus(*window);
        return 0;
    case WM_SETFOCUS:
        RestoreFocus(*window);
        return 0;
    case WM_GETFONT:
        return LRESULT(ToWord(state->font));
    case WM_CLOSE: {
        const HWND cancel = GetDlgItem(handle, IDCANCEL);
        if (!cancel || IsWindowEnabled(cancel))
            PostMessageA(handle, WM_COMMAND, IDCANCEL, LPARAM(ToWord(cancel)));
        return 0;
    }
    case DM_GETDEFID:
        return state->defaultId ? MAKELPARAM(state->defaultId, DC_HASDEFID) & 0xFFFFFFFF : 0;
    case DM_SETDEFID:
        state->defaultId = int(wParam);
        MarkDefaultButton(handle);
        return TRUE;
    default:
        break;
    }
    return DefWindowProcA(handle, message, wParam, lParam);
}
