#include "Platform/Host/Desk/Dialogs/ItemSetting.h"

#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"

namespace {
std::string TextIn(HWND control) {
    char text[256] = {};
    GetWindowTextA(control, text, sizeof text);
    return text;
}

std::string RowOf(HWND choice, LRESULT row) {
    const LRESULT length = SendMessageA(choice, CB_GETLBTEXTLEN, WPARAM(row), 0);
    if (length <= 0) return "";
    std::string text(size_t(length) + sizeof(LPARAM), 0);
    SendMessageA(choice, CB_GETLBTEXT, WPARAM(row), reinterpret_cast<LPARAM>(text.data()));
    return text.c_str();
}

std::string RowsOf(HWND choice) {
    std::string rows;
    for (LRESULT row = 0; row < SendMessageA(choice, CB_GETCOUNT, 0, 0); ++row)
        if (const std::string text = RowOf(choice, row); !text.empty() && text != "-")
            rows += (rows.empty() ? "" : ", ") + text;
    return rows;
}

std::string RangeOf(const DialogItem* item) {
    const NumberRange range = item ? item->GetRange() : NumberRange{};
    if (range.minimum == range.maximum) return "";
    return FormatNumber(range.minimum, -1) + " to " + FormatNumber(range.maximum, -1);
}
} // namespace

KnownSetting SettingOf(HWND control, const std::string& name) {
    const int32_t id = GetDlgCtrlID(control);
    const std::shared_ptr<DialogItem> item = FindItem(control);
    char className[40] = {};
    GetClassNameA(control, className, sizeof className);
    const std::string kind = className;
    if (kind == "Button") {
        const LONG style = GetWindowLongA(control, GWL_STYLE) & 0xF;
        if (style == BS_PUSHBUTTON || style == BS_DEFPUSHBUTTON) return {name, id, "yes presses the button"};
        return {name, id, "yes, no", GetDialogItemValue(GetParent(control), id) ? "yes" : "no"};
    }
    if (kind == "ComboBox") {
        const std::string typed = TextIn(control);
        return {name, id, RowsOf(control),
                typed.empty() ? RowOf(control, SendMessageA(control, CB_GETCURSEL, 0, 0)) : typed};
    }
    const std::string range = RangeOf(item.get());
    if (kind == "Edit") return {name, id, range.empty() ? "what is typed" : range, TextIn(control)};
    if (name.empty()) return {name, id}; // a slider that shows what a field has
    return {name, id, range, range.empty() ? "" : FormatNumber(item->GetValue(), -1)};
}
