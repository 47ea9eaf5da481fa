#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/StandardControls.h"

namespace user {
namespace {
enum class Kind { kPush, kCheck, kRadio, kGroup, kOwnerDrawn };

class Button : public StandardControl {
public:
    using StandardControl::StandardControl;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    DWORD Type() const { return Style() & BS_TYPEMASK; }
    Kind KindOf() const;
    bool IsDefault() const { return Type() == BS_DEFPUSHBUTTON; }
    void Paint();
    void DrawPushButton(HDC dc) const;
    void DrawMarked(HDC dc) const;
    void DrawGroup(HDC dc, HBRUSH background) const;
    void DrawContent(HDC dc, const RECT& area, UINT horizontal) const;
    void DrawByOwner(HDC dc) const;
    UINT FrameState() const;

    LRESULT DialogCode() const;
    void SetPushed(bool push);
    void SetCheck(UINT newCheck);
    void Click();
    void UncheckGroup() const;

    UINT check = BST_UNCHECKED;
    bool pushed = false, pressing = false; // pressing: the mouse button or the space bar went down on it
    HANDLE image;
};

Kind Button::KindOf() const {
    switch (Type()) {
    case BS_CHECKBOX:
    case BS_AUTOCHECKBOX:
    case BS_3STATE:
    case BS_AUTO3STATE:
        return Kind::kCheck;
    case BS_RADIOBUTTON:
    case BS_AUTORADIOBUTTON:
        return Kind::kRadio;
    case BS_GROUPBOX:
        return Kind::kGroup;
    case BS_OWNERDRAW:
        return Kind::kOwnerDrawn;
    default:
        return Kind::kPush;
    }
}

UINT Button::FrameState() const {
    return (pushed ? DFCS_PUSHED : 0) | (IsEnabled() ? 0 : DFCS_INACTIVE) |
           (check != BST_UNCHECKED ? DFCS_CHECKED : 0) | (check == BST_INDETERMINATE ? DFCS_BUTTON3STATE : 0);
}

// The image or the text.
void Button::DrawContent(HDC dc, const RECT& area, UINT horizontal) const {
    const int width = area.right - area.left, height = area.bottom - area.top;
    if ((Style() & BS_BITMAP) && image) return DrawBitmap(dc, area, HBITMAP(image));
    if ((Style() & BS_ICON) && image) {
        const int size = GetSystemMetrics(SM_CXICON);
        DrawIcon(dc, area.left + (width - size) / 2, area.top + (height - size) / 2, HICON(image));
        return;
    }
    const DWORD side = Style() & BS_CENTER;
    const UINT format = side == BS_LEFT     ? UINT(DT_LEFT)
                        : side == BS_RIGHT  ? UINT(DT_RIGHT)
                        : side == BS_CENTER ? UINT(DT_CENTER)
                                            : horizontal;
    RECT text = area;
    if (Style() & BS_MULTILINE) {
        RECT needed = area;
        DrawTextA(dc, self.text.c_str(), -1, &needed, DT_CALCRECT | DT_WORDBREAK);
        text.top += std::max(0, height - int(needed.bottom - needed.top)) / 2;
        DrawLabel(dc, self.text, text, format | DT_WORDBREAK, IsEnabled());
    } else {
        DrawLabel(dc, self.text, text, format | DT_SINGLELINE | DT_VCENTER, IsEnabled());
    }
}

void Button::DrawPushButton(HDC dc) const {
    RECT area = ClientArea();
    const bool down = pushed || check != BST_UNCHECKED;
    if (IsDefault() || HasFocus()) {
        FrameRect(dc, &area, GetSysColorBrush(COLOR_WINDOWFRAME));
        InflateRect(&area, -1, -1);
    }
    if (pushed && (IsDefault() || HasFocus())) {
        Fill(dc, area, COLOR_BTNFACE);
        FrameRect(dc, &area, GetSysColorBrush(COLOR_BTNSHADOW));
    } else {
        DrawFrameControl(dc, &area, DFC_BUTTON, DFCS_BUTTONPUSH | (down ? DFCS_PUSHED : 0));
    }
    RECT inside = area;
    InflateRect(&inside, -2, -2);
    if (down) OffsetRect(&inside, 1, 1);
    DrawContent(dc, inside, DT_CENTER);
    InflateRect(&area, -3, -3);
    if (HasFocus()) DrawFocusRect(dc, &area);
}

void Button::DrawMarked(HDC dc) const {
    constexpr int kBox = 13, kSpace = 4;
    RECT box = ClientArea(), text = box;
    if (Style() & BS_LEFTTEXT) {
        box.left = box.right - kBox;
        text.right = box.left - kSpace;
    } else {
        box.right = box.left + kBox;
        text.left = box.right + kSpace;
    }
    DrawFrameControl(dc, &box, DFC_BUTTON,
                     (KindOf() == Kind::kRadio ? DFCS_BUTTONRADIO : DFCS_BUTTONCHECK) | FrameState());
    DrawContent(dc, text, DT_LEFT);
    if (!HasFocus()) return;
    const TextMeasure measure(font);
    const SIZE size = measure.LabelExtent(self.text);
    const int middle = (text.top + text.bottom) / 2;
    const RECT around{text.left - 1, middle - size.cy / 2 - 1,
                      std::min<LONG>(text.left + size.cx + 1, text.right), middle + size.cy / 2 + 1};
    DrawFocusRect(dc, &around);
}

void Button::DrawGroup(HDC dc, HBRUSH background) const {
    constexpr int kTextStart = 9;
    const SIZE size = TextMeasure(font).LabelExtent(self.text.empty() ? "X" : self.text);
    RECT frame = ClientArea();
    RECT text{frame.left + kTextStart, frame.top,
              std::min<LONG>(frame.left + kTextStart + size.cx, frame.right), frame.top + size.cy};
    frame.top += size.cy / 2 - 1;
    DrawEdge(dc, &frame, EDGE_ETCHED, BF_RECT);
    if (self.text.empty()) return;
    const RECT behind{text.left - 2, text.top, text.right + 2, text.bottom};
    FillRect(dc, &behind, background);
    DrawLabel(dc, self.text, text, DT_SINGLELINE, IsEnabled());
}

void Button::DrawByOwner(HDC dc) const {
    const UINT state =
        (pushed ? ODS_SELECTED : 0) | (HasFocus() ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
    DRAWITEMSTRUCT asked{ODT_BUTTON, UINT(self.id), 0, ODA_DRAWENTIRE, state, window, dc, ClientArea(), 0};
    SendMessageA(GetParent(window), WM_DRAWITEM, WPARAM(self.id), LPARAM(&asked));
}

void Button::Paint() {
    const Kind kind = KindOf();
    const bool isPush = kind == Kind::kPush || kind == Kind::kOwnerDrawn;
    const ControlPaint dc(window, font, isPush ? WM_CTLCOLORBTN : WM_CTLCOLORSTATIC);
    if (kind != Kind::kGroup) dc.FillBackground(); // whose inside belongs to others
    if (kind == Kind::kOwnerDrawn)
        DrawByOwner(dc);
    else if (kind == Kind::kGroup)
        DrawGroup(dc, dc.Background());
    else if (kind == Kind::kPush || (Style() & BS_PUSHLIKE))
        DrawPushButton(dc);
    else
        DrawMarked(dc);
}

LRESULT Button::DialogCode() const {
    switch (KindOf()) {
    case Kind::kPush:
        return DLGC_BUTTON | (IsDefault() ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
    case Kind::kRadio:
        return DLGC_BUTTON | DLGC_RADIOBUTTON;
    case Kind::kGroup:
        return DLGC_STATIC;
    default:
        return DLGC_BUTTON;
    }
}

void Button::SetPushed(bool push) {
    if (std::exchange(pushed, push) != push) Redraw();
}

void Button::SetCheck(UINT newCheck) {
    // The Tab key goes to the chosen one of a group of radio buttons.
    if (KindOf() == Kind::kRadio) {
        const LONG style = LONG(Style());
        SetWindowLongA(window, GWL_STYLE, newCheck ? style | WS_TABSTOP : style & ~WS_TABSTOP);
    }
    if (std::exchange(check, newCheck) != newCheck) Redraw();
}

void Button::UncheckGroup() const {
    const HWND parent = GetParent(window);
    for (HWND other = GetNextDlgGroupItem(parent, window, FALSE); other && other != window;
         other = GetNextDlgGroupItem(parent, other, FALSE))
        if (SendMessageA(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
            SendMessageA(other, BM_SETCHECK, BST_UNCHECKED, 0);
}

void Button::Click() {
    switch (Type()) {
    case BS_AUTOCHECKBOX:
        SetCheck(check == BST_UNCHECKED);
        break;
    case BS_AUTO3STATE:
        SetCheck((check + 1) % 3);
        break;
    case BS_AUTORADIOBUTTON:
        UncheckGroup();
        SetCheck(BST_CHECKED);
        break;
    default:
        break;
    }
    Notify(BN_CLICKED);
}

LRESULT Button::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case WM_GETDLGCODE:
        return DialogCode();
    case WM_NCHITTEST:
        if (KindOf() == Kind::kGroup) return HTTRANSPARENT;
        break;
    case WM_LBUTTONDBLCLK:
        if ((Style() & BS_NOTIFY) || KindOf() == Kind::kRadio || KindOf() == Kind::kOwnerDrawn) {
            Notify(BN_DOUBLECLICKED);
            return 0;
        }
        [[fallthrough]];
    case WM_LBUTTONDOWN:
        pressing = true;
        SetCapture(window);
        SetFocus(window);
        SetPushed(true);
        return 0;
    case WM_MOUSEMOVE: {
        const RECT area = ClientArea();
        if (pressing && GetCapture() == window) SetPushed(PtInRect(&area, PointOf(lParam)));
        return 0;
    }
    case WM_LBUTTONUP: {
        const RECT area = ClientArea();
        if (!std::exchange(pressing, false)) return 0;
        ReleaseCapture();
        SetPushed(false);
        if (PtInRect(&area, PointOf(lParam))) Click();
        return 0;
    }
    case WM_CAPTURECHANGED:
        pressing = false;
        SetPushed(false);
        return 0;
    case WM_KEYDOWN:
        if (wParam == VK_SPACE) {
            pressing = true;
            SetPushed(true);
        }
        return 0;
    case WM_KEYUP:
        if (wParam == VK_SPACE && std::exchange(pressing, false)) {
            SetPushed(false);
            Click();
        }
        return 0;
    case WM_SETFOCUS:
        Redraw();
        if (Style() & BS_NOTIFY) Notify(BN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        pressing = false;
        SetPushed(false);
        Redraw();
        if (Style() & BS_NOTIFY) Notify(BN_KILLFOCUS);
        return 0;
    case BM_GETCHECK:
        return check;
    case BM_SETCHECK:
        SetCheck(UINT(wParam));
        return 0;
    case BM_SETSTYLE:
        SetWindowLongA(window, GWL_STYLE,
                       LONG((Style() & ~DWORD(BS_TYPEMASK)) | (DWORD(wParam) & BS_TYPEMASK)));
        Redraw();
        return 0;
    case BM_CLICK:
        if (IsEnabled()) Click();
        return 0;
    case BM_SETIMAGE: {
        const HANDLE old = std::exchange(image, FromWord<HANDLE>(uintptr_t(lParam)));
        Redraw();
        return LRESULT(ToWord(old));
    }
    default:
        break;
    }
    return StandardControl::Handle(message, wParam, lParam);
}
} // namespace

LRESULT ButtonProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<Button>(window, message, wParam, lParam);
}
} // namespace user
