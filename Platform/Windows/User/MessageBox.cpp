#include "Platform/Windows/User/Dialog.h"
#include "Platform/Windows/User/Look.h"

#include <algorithm>

using namespace user;

namespace {
struct ButtonText {
    int id;
    const char* text;
};
constexpr ButtonText kOk{IDOK, "OK"}, kCancel{IDCANCEL, "Cancel"}, kAbort{IDABORT, "&Abort"},
    kRetry{IDRETRY, "&Retry"}, kIgnore{IDIGNORE, "&Ignore"}, kYes{IDYES, "&Yes"}, kNo{IDNO, "&No"};
const std::vector<ButtonText> kButtons[] = {
    {kOk}, {kOk, kCancel}, {kAbort, kRetry, kIgnore}, {kYes, kNo, kCancel}, {kYes, kNo}, {kRetry, kCancel}};
constexpr UINT kKindMask = 0xF, kIconMask = 0xF0, kDefaultMask = 0xF00;

// Pixels
constexpr int kMargin = 11, kIcon = 32, kGap = 6, kButtonWidth = 75, kButtonHeight = 23, kWidestText = 500;
constexpr int kTextId = 0xFFFF, kIconId = 20;

struct Box {
    const char *text, *caption;
    UINT kind;

    const std::vector<ButtonText>& Buttons() const {
        return kButtons[std::min<size_t>(kind & kKindMask, std::size(kButtons) - 1)];
    }
    int DefaultId() const {
        return Buttons()[std::min<size_t>((kind & kDefaultMask) >> 8, Buttons().size() - 1)].id;
    }
};

HWND AddControl(HWND dialog, const char* className, const char* text, int id, DWORD style,
                const RECT& place) {
    return CreateWindowExA(WS_EX_NOPARENTNOTIFY, className, text, style | WS_CHILD | WS_VISIBLE, place.left,
                           place.top, place.right - place.left, place.bottom - place.top, dialog,
                           HMENU(uint32_t(id)), {}, nullptr);
}

// Puts icon, text and buttons into the dialog, and makes it as large as they need.
void FillBox(HWND dialog, const Box& box) {
    SetWindowTextA(dialog, box.caption);
    const UINT icon = (box.kind & kIconMask) >> 4;
    const bool hasIcon = icon >= 1 && icon <= 4;
    const SIZE text = TextMeasure(SystemFont()).LabelExtent(box.text, kWidestText);
    const int textLeft = kMargin + (hasIcon ? kIcon + kMargin : 0);
    const int contentHeight = std::max<int>(text.cy, hasIcon ? kIcon : 0);
    const int buttonCount = int(box.Buttons().size());
    const int buttonsWidth = buttonCount * (kButtonWidth + kGap) - kGap;
    const int width = std::max<int>(textLeft + text.cx, kMargin + buttonsWidth) + kMargin;
    const int buttonTop = kMargin + contentHeight + kMargin;

    if (hasIcon) {
        const HWND picture = AddControl(dialog, "Static", "", kIconId, SS_ICON,
                                        {kMargin, kMargin, kMargin + kIcon, kMargin + kIcon});
        SendMessageA(picture, STM_SETICON, ToWord(LoadIconA({}, MAKEINTRESOURCEA(WORD(32512 + icon)))), 0);
    }
    const int textTop = kMargin + (contentHeight - int(text.cy)) / 2;
    AddControl(dialog, "Static", box.text, kTextId, SS_LEFT | SS_NOPREFIX,
               {textLeft, textTop, textLeft + text.cx, textTop + text.cy});
    int x = (width - buttonsWidth) / 2;
    for (const ButtonText& button : box.Buttons()) {
        const DWORD style = WS_TABSTOP | (button.id == box.DefaultId() ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON);
        AddControl(dialog, "Button", button.text, button.id, style,
                   {x, buttonTop, x + kButtonWidth, buttonTop + kButtonHeight});
        x += kButtonWidth + kGap;
    }
    RECT frame{0, 0, width, buttonTop + kButtonHeight + kMargin};
    AdjustWindowRectEx(&frame, DWORD(GetWindowLongA(dialog, GWL_STYLE)), FALSE, 0);
    const int outerWidth = frame.right - frame.left, outerHeight = frame.bottom - frame.top;
    SetWindowPos(dialog, {}, (GetSystemMetrics(SM_CXSCREEN) - outerWidth) / 2,
                 (GetSystemMetrics(SM_CYSCREEN) - outerHeight) / 2, outerWidth, outerHeight,
                 SWP_NOZORDER | SWP_NOACTIVATE);
    SendMessageA(dialog, DM_SETDEFID, WPARAM(box.DefaultId()), 0);
    SetFocus(GetDlgItem(dialog, box.DefaultId()));
}

intptr_t BoxProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG:
        FillBox(dialog, *reinterpret_cast<const Box*>(lParam));
        return FALSE;
    case WM_COMMAND: {
        // A box with only one button can also be left with the Escape key.
        const int id = LOWORD(wParam);
        const HWND only = GetDlgItem(dialog, IDOK);
        if (GetDlgItem(dialog, id) || (only && !GetDlgItem(dialog, IDCANCEL)))
            EndDialog(dialog, GetDlgItem(dialog, id) ? id : int(IDOK));
        return TRUE;
    }
    default:
        return FALSE;
    }
}
} // namespace

int MessageBoxA(HWND owner, const char* text, const char* caption, UINT kind) {
    // A template without items.
    struct {
        DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_ABSALIGN, extendedStyle = 0;
        WORD rest[8] = {};
    } frame;
    const Box box{text ? text : "", caption ? caption : "Error", kind};
    return int(DialogBoxIndirectParamA({}, &frame, owner, BoxProcedure, LPARAM(&box)));
}
