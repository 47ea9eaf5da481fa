#include "Platform/Host/Desk/Dialogs/DialogItem.h"

#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <cstdlib>
#include <map>

const char kDrawnItemClass[] = "OrvaneItem";

namespace {
struct DialogItems {
    std::map<uint32_t, std::shared_ptr<DialogItem>> byControl;
};

DialogKey KeyOf(WPARAM wParam) {
    struct Code {
        int virtualKey;
        int16_t character, code;
    };
    constexpr Code kCodes[] = {{VK_ESCAPE, kKeyEscape, kCodeCancel},
                               {VK_CONTROL, 0, kCodeControl},
                               {VK_SHIFT, 0, kCodeShift},
                               {VK_MENU, 0, kCodeAlt},
                               {VK_RETURN, kKeyReturn, kCodeReturn},
                               {VK_TAB, kKeyTab, kCodeTab},
                               {VK_BACK, kKeyBackspace, 0},
                               {VK_DELETE, kKeyDelete, 0},
                               {VK_LEFT, kKeyLeft, 0},
                               {VK_RIGHT, kKeyRight, 0},
                               {VK_UP, kKeyUp, 0},
                               {VK_DOWN, kKeyDown, 0},
                               {VK_HOME, kKeyHome, 0},
                               {VK_END, kKeyEnd, 0}};
    DialogKey key{};
    if (wParam >= '0' && wParam <= 'Z') key.character = int16_t(wParam);
    for (const Code& known : kCodes)
        if (WPARAM(known.virtualKey) == wParam) key = {known.character, known.code, 0, 0};
    key.modifiers = ModifiersNow();
    return key;
}

// The dialog sees each key before its item does, and may keep it.
bool DoesDialogTakeKey(const DialogItem& item, UINT message, WPARAM wParam) {
    const bool isDown = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    const bool isUp = message == WM_KEYUP || message == WM_SYSKEYUP;
    if (!isDown && !isUp) return false;
    DialogKey key = KeyOf(wParam);
    SendDialogMessage(item.dialog, item.id, isDown ? kMsgDialogKeyDown : kMsgDialogKeyUp, &key);
    return key.handled;
}

LRESULT ItemProcedure(HWND control, UINT message, WPARAM wParam, LPARAM lParam) {
    // The item stays while it works, even when the dialog declares it anew meanwhile.
    const std::shared_ptr<DialogItem> item = FindItem(control);
    if (!item) return DefWindowProcA(control, message, wParam, lParam);
    if (message == WM_NCDESTROY) State<DialogItems>().byControl.erase(control.Number());
    if (DoesDialogTakeKey(*item, message, wParam)) return 0;
    return item->Handle(message, wParam, lParam);
}

// "Apply-+1503" is the text "Apply" with the tip 1503.
int16_t SplitTip(std::string& text) {
    const size_t mark = text.rfind("-+");
    if (mark == std::string::npos) return 0;
    const int16_t tip = int16_t(std::atoi(text.c_str() + mark + 2));
    text.resize(mark);
    return tip;
}

std::string TextOf(HWND window) {
    std::string text(size_t(GetWindowTextLengthA(window)) + 1, '\0');
    text.resize(size_t(GetWindowTextA(window, text.data(), int(text.size()))));
    return text;
}
} // namespace

bool DialogItem::Tell(uint32_t message, void* data) const {
    return !record.silent && SendDialogMessage(dialog, id, message, data);
}

RECT DialogItem::Area() const {
    RECT area{};
    GetClientRect(control, &area);
    return area;
}

ShortRect DialogItem::Bounds() const {
    return ToShort(Area());
}

std::string DialogItem::Text() const {
    return TextOf(control);
}

std::shared_ptr<DialogItem> FindItem(HWND control) {
    const auto& items = State<DialogItems>().byControl;
    const auto found = items.find(control.Number());
    return found == items.end() ? nullptr : found->second;
}

HWND ControlOf(HWND dialog, int32_t id) {
    HWND found = GetDlgItem(dialog, id);
    if (found || !paletteFrames.isFrame(dialog)) return found;
    for (HWND page = GetWindow(dialog, GW_CHILD); page; page = GetWindow(page, GW_HWNDNEXT))
        if (const HWND control = GetDlgItem(page, id); control && (!found || IsWindowVisible(page)))
            found = control;
    return found;
}

HWND ReplaceControl(HWND dialog, int32_t id, const ControlStyle& style) {
    const HWND old = GetDlgItem(dialog, id);
    if (!old) return {};
    ServeDialog(dialog);
    const RECT place = PlaceInParent(old);
    const DWORD kept = DWORD(GetWindowLongA(old, GWL_STYLE)) & (WS_VISIBLE | WS_DISABLED | WS_GROUP);
    const std::string text = TextOf(old);
    const HWND control =
        CreateWindowExA(style.extendedStyle | WS_EX_NOPARENTNOTIFY, style.className, text.c_str(),
                        style.style | kept | WS_CHILD, place.left, place.top, place.right - place.left,
                        place.bottom - place.top, dialog, HMENU(uint32_t(id)), {}, nullptr);
    SendMessageA(control, WM_SETFONT, WPARAM(SendMessageA(dialog, WM_GETFONT, 0, 0)), FALSE);
    SetWindowPos(control, old, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    DestroyWindow(old);
    return control;
}

void KeepItem(std::shared_ptr<DialogItem> item) {
    std::string text = TextOf(item->control);
    item->record.tip = SplitTip(text);
    if (item->record.tip) SetWindowTextA(item->control, text.c_str());
    item->controlProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrA(item->control, GWLP_WNDPROC, reinterpret_cast<intptr_t>(ItemProcedure)));
    SetWindowLongPtrA(item->control, GWLP_USERDATA, reinterpret_cast<intptr_t>(&item->record));
    State<DialogItems>().byControl[item->control.Number()] = std::move(item);
}
