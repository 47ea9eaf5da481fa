#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/User/ListBox.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/NameFields.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
// The keys that open, close and go through the list are the combo box's, also while its edit control has the
// focus.
static LRESULT EditInComboProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    constexpr WPARAM kListKeys[] = {VK_UP, VK_DOWN, VK_F1 + 3, VK_RETURN, VK_ESCAPE};
    const HWND combo = GetParent(edit);
    const bool isListKey =
        std::find(std::begin(kListKeys), std::end(kListKeys), wParam) != std::end(kListKeys);
    if ((message == WM_KEYDOWN || message == WM_SYSKEYDOWN) && isListKey)
        return SendMessageA(combo, message, wParam, lParam);
    const LRESULT result = EditProcedure(edit, message, wParam, lParam);
    return message == WM_GETDLGCODE ? result | SendMessageA(combo, message, wParam, lParam) : result;
}

// A field, which is an edit control or shows the chosen item, and a list that drops down from it.
class ComboBox : public StandardControl {
public:
    explicit ComboBox(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    bool HasEdit() const { return (Style() & 3) != CBS_DROPDOWNLIST; }
    ListBox& List() const { return *ControlOf<ListBox>(list); }
    int ClosedHeight() const { return fieldHeight + 2 * kEdge + 2; }
    RECT Field() const;

    bool Create();
    void LayOut();
    void MeasureField();
    LRESULT SetEditText(LPARAM text);
    int WidestItem() const;
    void DropDown();
    void CloseUp(bool accept);
    void Choose(int item);
    void ShowChosen();
    std::string ChosenText() const;
    void Paint() const;
    void PressKey(int key);
    LRESULT HandleCommand(int id, int code);
    LRESULT HandleList(UINT message, WPARAM wParam, LPARAM lParam);

    static constexpr int kEdge = 2, kButton = 16, kEditId = 1001;

    HWND edit, list;
    int fieldHeight = 16, dropHeight = 0, dropWidth = 0;
    bool dropped = false;
    bool settingText = false; // of which the owner isn't told, as it is of typing
    int chosenBefore = -1;    // when the list was dropped down
};

RECT ComboBox::Field() const {
    RECT field = ClientArea();
    field.bottom = std::min<LONG>(field.bottom, ClosedHeight());
    InflateRect(&field, -kEdge, -kEdge);
    field.right -= kButton;
    return field;
}

bool ComboBox::Create() {
    SetWindowLongA(window, GWL_STYLE, LONG(Style() & ~DWORD(WS_VSCROLL))); // the list has one, not the field
    dropHeight = self.Height();
    if (HasEdit())
        edit = CreateWindowExA(0, "Edit", self.text.c_str(),
                               WS_CHILD | WS_VISIBLE | (Style() & CBS_AUTOHSCROLL ? ES_AUTOHSCROLL : 0), 0, 0,
                               0, 0, window, HMENU(uint32_t(kEditId)), {}, nullptr);
    if (edit) SetWindowLongPtrA(edit, GWLP_WNDPROC, reinterpret_cast<intptr_t>(EditInComboProcedure));
    list = CreateWindowExA(WS_EX_TOPMOST | WS_EX_TOOLWINDOW, "ComboLBox", "",
                           WS_POPUP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT, 0, 0, 0, 0,
                           window, {}, {}, nullptr);
    if (!list) return false;
    List().ServeCombo(window);
    MeasureField();
    return true;
}

void ComboBox::MeasureField() {
    fieldHeight = TextMeasure(font).LineHeight() + 2;
    SetWindowPos(window, {}, 0, 0, self.Width(), dropHeight, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    LayOut();
}

void ComboBox::LayOut() {
    const RECT field = Field();
    if (edit)
        MoveWindow(edit, field.left, field.top, field.right - field.left, field.bottom - field.top, TRUE);
}

std::string ComboBox::ChosenText() const {
    const int item = List().current;
    return item >= 0 ? List().items[size_t(item)].text : std::string();
}

LRESULT ComboBox::SetEditText(LPARAM text) {
    const bool outer = std::exchange(settingText, true);
    const LRESULT result = SendMessageA(edit, WM_SETTEXT, 0, text);
    settingText = outer;
    return result;
}

void ComboBox::ShowChosen() {
    if (edit) {
        SetEditText(LPARAM(ChosenText().c_str()));
        SendMessageA(edit, EM_SETSEL, 0, -1);
    }
    Redraw();
}

// In pixels, with the space beside the text.
int ComboBox::WidestItem() const {
    constexpr int kMargins = 4;
    const TextMeasure measure(font);
    int width = 0;
    for (const ListItem& item : List().items) width = std::max<int>(width, measure.Extent(item.text).cx);
    return width + kMargins;
}

void ComboBox::DropDown() {
    if (dropped) return;
    Notify(CBN_DROPDOWN);
    dropped = true;
    chosenBefore = List().current;
    RECT place;
    GetWindowRect(window, &place);
    // As many whole items as there is room for.
    constexpr int kBorder = 2;
    const int room = dropHeight - ClosedHeight() - kBorder;
    const int itemHeight = List().itemHeight, fitting = std::max(room / itemHeight, 1);
    const int shown = std::clamp(List().Count(), 1, fitting);
    const int height = shown * itemHeight + kBorder;
    const int scrollBar = List().Count() > fitting ? GetSystemMetrics(SM_CXVSCROLL) : 0;
    const int width =
        std::max({int(place.right - place.left), dropWidth, WidestItem() + scrollBar + kBorder});
    const bool fitsBelow = place.bottom + height <= GetSystemMetrics(SM_CYSCREEN);
    const int left = std::min<int>(place.left, GetSystemMetrics(SM_CXSCREEN) - width);
    SetWindowPos(list, HWND_TOP, left, fitsBelow ? place.bottom : place.top - height, width, height,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    List().ShowItem(chosenBefore);
    SetCapture(list);
    Redraw();
}

void ComboBox::CloseUp(bool accept) {
    if (!dropped) return;
    dropped = false;
    if (!IsWindow(list)) return; // its owner is closed, and it went first
    ReleaseCapture();
    ShowWindow(list, SW_HIDE);
    if (!accept) List().Select(chosenBefore);
    Notify(accept ? CBN_SELENDOK : CBN_SELENDCANCEL);
    Notify(CBN_CLOSEUP);
    Redraw();
}

// The person chose an item.
void ComboBox::Choose(int item) {
    List().Select(item);
    ShowChosen();
    if (dropped)
        CloseUp(true);
    else
        Notify(CBN_SELENDOK);
    Notify(CBN_SELCHANGE);
}

void ComboBox::PressKey(int key) {
    const int current = List().current;
    const auto moveTo = [&](int item) {
        if (!List().CanChoose(item) || item == current) return;
        if (dropped)
            List().Select(item);
        else
            Choose(item);
    };
    switch (key) {
    case VK_F1 + 3:
        dropped ? CloseUp(true) : DropDown();
        break;
    case VK_RETURN:
        if (dropped) Choose(current);
        break;
    case VK_ESCAPE:
        CloseUp(false);
        break;
    case VK_UP:
        moveTo(List().NextChoice(current, -1));
        break;
    case VK_DOWN:
        moveTo(List().NextChoice(current, 1));
        break;
    case VK_HOME:
        moveTo(List().NextChoice(-1, 1));
        break;
    case VK_END:
        moveTo(List().NextChoice(List().Count(), -1));
        break;
    default:
        break;
    }
}

void ComboBox::Paint() const {
    const ControlPaint dc(window, font, HasEdit() ? WM_CTLCOLOREDIT : WM_CTLCOLORLISTBOX);
    RECT frame = ClientArea();
    frame.bottom = std::min<LONG>(frame.bottom, ClosedHeight());
    FillRect(dc, &frame, IsEnabled() ? dc.Background() : GetSysColorBrush(COLOR_BTNFACE));
    DrawEdge(dc, &frame, EDGE_SUNKEN, BF_RECT | BF_ADJUST);
    RECT button{frame.right - kButton, frame.top, frame.right, frame.bottom};
    DrawFrameControl(dc, &button, DFC_SCROLL,
                     DFCS_SCROLLCOMBOBOX | (dropped ? DFCS_PUSHED : 0) | (IsEnabled() ? 0 : DFCS_INACTIVE));
    if (HasEdit()) return;
    RECT field = Field();
    InflateRect(&field, -1, -1);
    const bool marked = HasFocus() && !dropped;
    if (marked) Fill(dc, field, COLOR_HIGHLIGHT);
    SetTextColor(dc, GetSysColor(marked        ? COLOR_HIGHLIGHTTEXT
                                 : IsEnabled() ? COLOR_WINDOWTEXT
                                               : COLOR_GRAYTEXT));
    RECT text{field.left + 1, field.top, field.right, field.bottom};
    DrawTextA(dc, ChosenText().c_str(), -1, &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    if (marked) DrawFocusRect(dc, &field);
}

// What the edit control and the list tell.
LRESULT ComboBox::HandleCommand(int id, int code) {
    if (edit && id == kEditId) {
        switch (code) {
        case EN_CHANGE:
            if (!settingText) Notify(CBN_EDITCHANGE);
            break;
        case EN_UPDATE:
            if (!settingText) Notify(CBN_EDITUPDATE);
            break;
        case EN_SETFOCUS:
            Notify(CBN_SETFOCUS);
            break;
        case EN_KILLFOCUS:
            CloseUp(false);
            Notify(CBN_KILLFOCUS);
            break;
        default:
            break;
        }
    } else if (code == LBN_SELCHANGE) {
        Choose(List().current);
    } else if (code == LBN_DBLCLK) {
        Notify(CBN_DBLCLK);
    } else if (code == kClickedOutside) {
        CloseUp(false);
    }
    return 0;
}

LRESULT ComboBox::HandleList(UINT message, WPARAM wParam, LPARAM lParam) {
    constexpr struct {
        UINT ours, lists;
    } kSame[] = {{CB_ADDSTRING, LB_ADDSTRING},       {CB_DELETESTRING, LB_DELETESTRING},
                 {CB_GETCOUNT, LB_GETCOUNT},         {CB_GETCURSEL, LB_GETCURSEL},
                 {CB_GETLBTEXT, LB_GETTEXT},         {CB_GETLBTEXTLEN, LB_GETTEXTLEN},
                 {CB_INSERTSTRING, LB_INSERTSTRING}, {CB_ADDSEPARATOR, CB_ADDSEPARATOR},
                 {CB_FINDSTRING, LB_FINDSTRING},     {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
                 {CB_GETITEMDATA, LB_GETITEMDATA},   {CB_SETITEMDATA, LB_SETITEMDATA},
                 {CB_GETTOPINDEX, LB_GETTOPINDEX},   {CB_SETTOPINDEX, LB_SETTOPINDEX}};
    for (const auto& [ours, lists] : kSame)
        if (ours == message) return SendMessageA(list, lists, wParam, lParam);
    switch (message) {
    case CB_RESETCONTENT:
        SendMessageA(list, LB_RESETCONTENT, 0, 0);
        ShowChosen();
        return 0;
    case CB_SETCURSEL:
    case CB_SELECTSTRING: {
        const LRESULT chosen =
            SendMessageA(list, message == CB_SETCURSEL ? LB_SETCURSEL : LB_SELECTSTRING, wParam, lParam);
        if (message == CB_SETCURSEL || chosen >= 0) ShowChosen();
        return chosen;
    }
    case CB_GETDROPPEDSTATE:
        return dropped;
    case CB_SETDROPPEDWIDTH:
        dropWidth = int(wParam);
        return dropWidth;
    case EM_HOLDNAME:
        return edit ? SendMessageA(edit, message, wParam, lParam) : 0;
    case CB_SETEDITSEL:
        return SendMessageA(edit, EM_SETSEL, WPARAM(int16_t(LOWORD(uintptr_t(lParam)))),
                            int16_t(HIWORD(uintptr_t(lParam))));
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}

LRESULT ComboBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        return Create() ? 0 : -1;
    case WM_DESTROY:
        DestroyWindow(list);
        return 0;
    case WM_WINDOWPOSCHANGING: {
        // The height that a program gives is that with the list.
        WINDOWPOS& position = *reinterpret_cast<WINDOWPOS*>(lParam);
        if (!list || (position.flags & SWP_NOSIZE)) return 0;
        if (position.cy != ClosedHeight()) dropHeight = position.cy;
        position.cy = ClosedHeight();
        return 0;
    }
    case WM_SIZE:
        if (list) LayOut();
        return 0;
    case WM_SETFONT:
        StandardControl::Handle(message, wParam, lParam);
        SendMessageA(list, message, wParam, lParam);
        if (edit) SendMessageA(edit, message, wParam, lParam);
        MeasureField();
        return 0;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_ENABLE:
        if (edit) EnableWindow(edit, wParam != 0);
        Redraw();
        return 0;
    case WM_SETTEXT:
        return edit ? SetEditText(lParam) : CB_ERR;
    case WM_GETTEXT:
        if (edit) return SendMessageA(edit, message, wParam, lParam);
        return LRESULT(CopyText(ChosenText(), reinterpret_cast<char*>(lParam), wParam));
    case WM_GETTEXTLENGTH:
        return edit ? SendMessageA(edit, message, 0, 0) : LRESULT(ChosenText().size());
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS |
               (dropped && (wParam == VK_RETURN || wParam == VK_ESCAPE) ? DLGC_WANTMESSAGE : 0);
    case WM_SETFOCUS:
        Redraw();
        if (edit)
            SetFocus(edit);
        else
            Notify(CBN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        Redraw();
        if (edit) return 0;
        CloseUp(false);
        Notify(CBN_KILLFOCUS);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(edit ? edit : window);
        dropped ? CloseUp(false) : DropDown();
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        PressKey(int(wParam));
        return 0;
    case WM_CHAR: {
        const char text[] = {char(wParam), 0};
        const int found = HasEdit() || wParam <= ' ' ? -1 : List().FindText(List().current, text, false);
        if (found >= 0) Choose(found);
        return 0;
    }
    case WM_COMMAND:
        return HandleCommand(LOWORD(wParam), int16_t(HIWORD(wParam)));
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
        return SendMessageA(GetParent(window), message, wParam, lParam);
    default:
        return HandleList(message, wParam, lParam);
    }
}

LRESULT ComboBoxProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<ComboBox>(window, message, wParam, lParam);
}
} // namespace user
