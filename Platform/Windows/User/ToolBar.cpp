#include "Platform/Windows/User/ToolBar.h"

#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
ToolBar::~ToolBar() {
    ImageList_Destroy(images);
}

ToolButton* ToolBar::Find(WPARAM command) {
    const auto found = std::find_if(buttons.begin(), buttons.end(), [&](const ToolButton& button) {
        return button.command == int(command) && !button.IsSeparator();
    });
    return found == buttons.end() ? nullptr : &*found;
}

ToolButton* ToolBar::Under(POINT point) {
    const auto found = std::find_if(buttons.begin(), buttons.end(),
                                    [&](const ToolButton& button) { return PtInRect(&button.place, point); });
    return found == buttons.end() || found->IsSeparator() ? nullptr : &*found;
}

// Pixels of the button face's colour are transparent. Answers the first new image's number.
int ToolBar::AddImages(const TBADDBITMAP& source) {
    if (!images) images = ImageList_Create(imageSize.cx, imageSize.cy, ILC_MASK | ILC_COLOR32, 0, 0);
    if (!source.hInst)
        return ImageList_AddMasked(images, FromWord<HBITMAP>(source.nID), GetSysColor(COLOR_BTNFACE));
    const HBITMAP bitmap = CreateMappedBitmap(source.hInst, intptr_t(source.nID), 0, nullptr, 0);
    const int first = ImageList_AddMasked(images, bitmap, GetSysColor(COLOR_BTNFACE));
    DeleteObject(bitmap);
    return first;
}

void ToolBar::Add(const TBBUTTON& added) {
    buttons.push_back({added.iBitmap, added.idCommand, added.fsState, added.fsStyle, added.dwData,
                       added.iString ? added.iString : ""});
}

void ToolBar::SetState(ToolButton& button, BYTE flag, bool on) {
    button.state = BYTE(on ? button.state | flag : button.state & ~flag);
    InvalidateRect(window, &button.place, TRUE);
}

// Of neighbours in a group only one is checked.
void ToolBar::Check(ToolButton& button, bool on) {
    if (on && (button.style & TBSTYLE_GROUP)) {
        const auto isInGroup = [](const ToolButton& other) { return other.style & TBSTYLE_GROUP; };
        ToolButton *first = &button, *last = &button, *end = buttons.data() + buttons.size();
        while (first != buttons.data() && isInGroup(first[-1])) first--;
        while (last != end && isInGroup(*last)) last++;
        for (ToolButton* other = first; other != last; other++)
            if (other->Is(TBSTATE_CHECKED)) SetState(*other, TBSTATE_CHECKED, false);
    }
    SetState(button, TBSTATE_CHECKED, on);
}

void ToolBar::Press(ToolButton& button, POINT point) {
    const int command = button.command;
    const bool onArrow = !HasArrow(button) || point.x >= button.place.right - kToolArrowWidth;
    if ((button.style & TBSTYLE_DROPDOWN) && onArrow) {
        NMTOOLBARA record{};
        record.iItem = command;
        record.rcButton = button.place;
        if (NotifyWith(record.hdr, TBN_DROPDOWN) != TBDDRET_TREATPRESSED) return;
    }
    ToolButton* still = Find(WPARAM(command)); // the owner may have changed the buttons
    if (!still || !IsWindow(window)) return;
    pressed = command;
    SetCapture(window);
    SetState(*still, TBSTATE_PRESSED, true);
}

void ToolBar::Release(POINT point) {
    ToolButton* button = Find(WPARAM(std::exchange(pressed, 0)));
    ReleaseCapture();
    if (!button) return;
    SetState(*button, TBSTATE_PRESSED, false);
    if (Under(point) != button) return;
    if (button->style & TBSTYLE_CHECK) {
        SetState(*button, TBSTATE_INDETERMINATE, false); // a press decides
        Check(*button, (button->style & TBSTYLE_GROUP) || !button->Is(TBSTATE_CHECKED));
    }
    SendMessageA(GetParent(window), WM_COMMAND, WPARAM(button->command), LPARAM(ToWord(window)));
}

LRESULT ToolBar::ReadInfo(WPARAM command, TBBUTTONINFOA& info) {
    const ToolButton* button = Find(command);
    if (!button) return -1;
    if (info.dwMask & TBIF_IMAGE) info.iImage = button->image;
    if (info.dwMask & TBIF_STATE) info.fsState = button->state;
    if (info.dwMask & TBIF_STYLE) info.fsStyle = button->style;
    if (info.dwMask & TBIF_SIZE) info.cx = WORD(button->place.right - button->place.left);
    if (info.dwMask & TBIF_LPARAM) info.lParam = button->data;
    if (info.dwMask & TBIF_COMMAND) info.idCommand = button->command;
    if (info.dwMask & TBIF_TEXT) CopyText(button->text, info.pszText, size_t(std::max(info.cchText, 0)));
    return button - buttons.data();
}

bool ToolBar::ChangeInfo(WPARAM command, const TBBUTTONINFOA& info) {
    ToolButton* button = Find(command);
    if (!button) return false;
    if (info.dwMask & TBIF_IMAGE) button->image = info.iImage;
    if (info.dwMask & TBIF_STATE) button->state = info.fsState;
    if (info.dwMask & TBIF_STYLE) button->style = info.fsStyle;
    if (info.dwMask & TBIF_SIZE) button->width = info.cx;
    if (info.dwMask & TBIF_LPARAM) button->data = info.lParam;
    if (info.dwMask & TBIF_COMMAND) button->command = info.idCommand;
    if (info.dwMask & TBIF_TEXT) button->text = info.pszText ? info.pszText : "";
    LayOut();
    return true;
}

LRESULT ToolBar::HandleStates(UINT message, WPARAM wParam, LPARAM lParam) {
    constexpr struct {
        UINT set, get;
        BYTE flag;
    } kStates[] = {{TB_ENABLEBUTTON, TB_ISBUTTONENABLED, TBSTATE_ENABLED},
                   {TB_CHECKBUTTON, TB_ISBUTTONCHECKED, TBSTATE_CHECKED},
                   {TB_PRESSBUTTON, TB_ISBUTTONPRESSED, TBSTATE_PRESSED},
                   {TB_INDETERMINATE, TB_ISBUTTONINDETERMINATE, TBSTATE_INDETERMINATE}};
    ToolButton* button = Find(wParam);
    for (const auto& [set, get, flag] : kStates) {
        if (message == get) return button && button->Is(flag);
        if (message != set) continue;
        if (!button) return FALSE;
        const bool on = LOWORD(uintptr_t(lParam)) != 0;
        if (flag == TBSTATE_CHECKED)
            Check(*button, on);
        else
            SetState(*button, flag, on);
        return TRUE;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT ToolBar::HandleButtons(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case TB_BUTTONSTRUCTSIZE:
        return 0; // it is known
    case TB_ADDBITMAP:
        return AddImages(*reinterpret_cast<const TBADDBITMAP*>(lParam));
    case TB_ADDBUTTONS:
        for (WPARAM i = 0; i < wParam; i++) Add(reinterpret_cast<const TBBUTTON*>(lParam)[i]);
        LayOut();
        return TRUE;
    case TB_BUTTONCOUNT:
        return LRESULT(buttons.size());
    case TB_COMMANDTOINDEX:
        return Find(wParam) ? Find(wParam) - buttons.data() : -1;
    case TB_GETBUTTONINFO:
        return ReadInfo(wParam, *reinterpret_cast<TBBUTTONINFOA*>(lParam));
    case TB_SETBUTTONINFO:
        return ChangeInfo(wParam, *reinterpret_cast<const TBBUTTONINFOA*>(lParam));
    case TB_GETRECT: {
        const ToolButton* button = Find(wParam);
        if (button) *reinterpret_cast<RECT*>(lParam) = button->place;
        return button != nullptr;
    }
    case TB_SETBITMAPSIZE:
        imageSize = {LOWORD(uintptr_t(lParam)), HIWORD(uintptr_t(lParam))};
        buttonSize = {std::max(buttonSize.cx, imageSize.cx + 7), std::max(buttonSize.cy, imageSize.cy + 6)};
        return TRUE;
    case TB_SETBUTTONSIZE:
        buttonSize = {LOWORD(uintptr_t(lParam)), HIWORD(uintptr_t(lParam))};
        LayOut();
        return TRUE;
    case TB_SETROWS:
        SetRows(LOWORD(wParam));
        if (lParam) *reinterpret_cast<RECT*>(lParam) = Bounds();
        return 0;
    case TB_AUTOSIZE:
        AutoSize();
        return 0;
    case TB_SETEXTENDEDSTYLE:
        return std::exchange(moreStyle, wParam
                                            ? (moreStyle & ~DWORD(wParam)) | (DWORD(lParam) & DWORD(wParam))
                                            : DWORD(lParam));
    default:
        return HandleStates(message, wParam, lParam);
    }
}

LRESULT ToolBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case WM_SETFONT:
        StandardControl::Handle(message, wParam, lParam);
        LayOut();
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        ToolButton* button = Under(PointOf(lParam));
        if (button && button->Is(TBSTATE_ENABLED)) Press(*button, PointOf(lParam));
        return 0;
    }
    case WM_MOUSEMOVE:
        if (ToolButton* button = pressed ? Find(WPARAM(pressed)) : nullptr)
            SetState(*button, TBSTATE_PRESSED, Under(PointOf(lParam)) == button);
        return 0;
    case WM_LBUTTONUP:
        if (pressed) Release(PointOf(lParam));
        return 0;
    default:
        return HandleButtons(message, wParam, lParam);
    }
}

LRESULT ToolBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<ToolBar>(window, message, wParam, lParam);
}
} // namespace user
