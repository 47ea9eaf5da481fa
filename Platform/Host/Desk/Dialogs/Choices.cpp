// Pop-ups, which offer strings or the items of a menu, and combo boxes, which also take other entries.
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Strings/Strings.h"
#include "Platform/Windows/Modules.h"

#include <string_view>
#include <utility>

namespace {
class ChoiceItem : public DialogItem {
public:
    // The item that it replaces has left no room for a list.
    explicit ChoiceItem(HWND control) : DialogItem(control) {
        constexpr int kHeightWithList = 200;
        SetWindowPos(control, {}, 0, 0, Area().right, kHeightWithList,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    MenuRef menu;
    bool hasRefused = false;

    double GetValue() const override { return double(SendMessageA(control, CB_GETCURSEL, 0, 0) + 1); }
    void SetValue(double value) override {
        FillFromMenu();
        chosen = int(value) - 1;
        SendMessageA(control, CB_SETCURSEL, WPARAM(chosen), 0);
    }

    void AddEntry(const char* text) {
        SendMessageA(control, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
    }
    void AddSeparator() { SendMessageA(control, CB_ADDSEPARATOR, 0, 0); }

    void SetMenu(MenuRef newMenu) {
        menu = newMenu;
        FillFromMenu();
        SendMessageA(control, CB_SETCURSEL, WPARAM(chosen), 0);
    }

    void TakeCommand(int code) override {
        if (code == CBN_DROPDOWN) hasRefused = false;
        if (code == CBN_DROPDOWN && menu) {
            DialogMenuChoice choice{menu, 0};
            Tell(kMsgDialogPopUpSetup, &choice);
            FillFromMenu();
            SendMessageA(control, CB_SETCURSEL, WPARAM(chosen), 0);
        }
        if (code == CBN_SELCHANGE) Choose();
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == kItemSelectText) return SendMessageA(control, CB_SELECTSTRING, WPARAM(-1), lParam);
        return DialogItem::Handle(message, wParam, lParam);
    }

protected:
    virtual void Choose() {
        const int newChoice = int(GetValue()) - 1;
        const MenuRef item = menu ? GetMenuItem(menu, newChoice + 1) : MenuRef();
        if (menu && !IsMenuItemEnabled(item)) {
            hasRefused = true;
            SendMessageA(control, CB_SETCURSEL, WPARAM(chosen), 0);
            return;
        }
        chosen = newChoice;
        DialogMenuChoice choice{item, GetMenuItemCommand(item)};
        if (menu && Tell(kMsgDialogMenuChoice, &choice)) return;
        if (!record.silent) HitItem(dialog, id);
    }

private:
    // The module may have changed the menu since.
    void FillFromMenu() {
        if (!FindMenu(menu)) return;
        SendMessageA(control, CB_RESETCONTENT, 0, 0);
        for (const MenuRef item : FindMenu(menu)->items) {
            const std::string text = FindMenu(item)->PlainText();
            text == "-" ? AddSeparator() : AddEntry(text.c_str());
        }
    }

    int chosen = -1;
};

class ComboItem : public ChoiceItem {
public:
    ComboItem(HWND control, const NumberRange& range) : ChoiceItem(control), range(range) {}

    // A number when it has a range, otherwise the entry that is chosen.
    double GetValue() const override {
        return IsNumber() ? ReadNumber(Text()).value_or(0) : ChoiceItem::GetValue();
    }
    void SetValue(double value) override {
        if (IsNumber()) {
            SetText(FormatNumber(value, range.decimals));
        } else {
            ChoiceItem::SetValue(value);
        }
    }
    void SetText(const std::string& text) override {
        ++record.silent;
        DialogItem::SetText(text);
        --record.silent;
    }
    NumberRange GetRange() const override { return range; }
    void SetRange(const NumberRange& newRange) override { range = newRange; }

    void TakeCommand(int code) override {
        if (code == CBN_EDITCHANGE) {
            isEdited = true;
            Tell(kMsgDialogItemChanged);
        }
        if (code == CBN_KILLFOCUS) Commit();
        ChoiceItem::TakeCommand(code);
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_KEYDOWN && wParam == VK_RETURN) Commit();
        if (message != kItemReplaceFirst) return ChoiceItem::Handle(message, wParam, lParam);
        SendMessageA(control, CB_DELETESTRING, 0, 0);
        return SendMessageA(control, CB_INSERTSTRING, 0, lParam);
    }

    bool Validate() override {
        Commit();
        if (!IsNumber() || Text().empty()) return true;
        const std::optional<double> number = ReadNumber(Text());
        if (number && range.Contains(*number)) return true;
        TellRange(range.minimum, range.maximum);
        SetFocus(control);
        return false;
    }

protected:
    void Choose() override {
        if (!record.silent) HitItem(dialog, id);
    }

private:
    void Commit() {
        if (std::exchange(isEdited, false) && !record.silent) HitItem(dialog, id);
    }
    bool IsNumber() const { return range.minimum != 0 || range.maximum != 0; }

    NumberRange range;
    bool isEdited = false;
};

void AddStrings(ChoiceItem& item, HINSTANCE module, int32_t first, int32_t last) {
    char text[254];
    for (int32_t id = first; id <= last && first > 0; ++id)
        if (LoadStringA(module, UINT(id), text, sizeof text)) item.AddEntry(text);
}

bool AddPopUpMenuItem(HWND dialog, int32_t item, HINSTANCE module, int32_t first, int32_t last) {
    const auto added =
        DeclareItem<ChoiceItem>(dialog, item, {"ComboBox", CBS_DROPDOWNLIST | CBS_HASSTRINGS | WS_TABSTOP});
    if (added) AddStrings(*added, module, first, last);
    return bool(added);
}

bool AddComboBoxItem(HWND dialog, int32_t item, HINSTANCE module, int32_t first, int32_t last, double minimum,
                     double maximum) {
    const auto added = DeclareItem<ComboItem>(
        dialog, item, {"ComboBox", CBS_DROPDOWN | CBS_AUTOHSCROLL | CBS_HASSTRINGS | WS_TABSTOP},
        NumberRange{minimum, maximum, -1});
    if (added) AddStrings(*added, module, first, last);
    return bool(added);
}

MenuRef GetDialogItemMenu(HWND dialog, int32_t item) {
    const auto found = FindItemAs<ChoiceItem>(dialog, item);
    return found ? found->menu : MenuRef();
}

void SetDialogItemMenu(HWND dialog, int32_t item, MenuRef menu) {
    if (const auto found = FindItemAs<ChoiceItem>(dialog, item)) found->SetMenu(menu);
}

void AddDialogItemEntry(HWND dialog, int32_t item, const char* text) {
    if (const auto found = FindItemAs<ChoiceItem>(dialog, item))
        std::string_view(text) == "SEPARATOR" ? found->AddSeparator() : found->AddEntry(text);
}
} // namespace

bool HasRefusedChoice(HWND dialog, int32_t id) {
    const auto item = FindItemAs<ChoiceItem>(dialog, id);
    return item && item->hasRefused;
}

void BuildChoices(DialogProcs& procs) {
    procs.AddPopUpMenuItem = AddPopUpMenuItem;
    procs.AddComboBoxItem = AddComboBoxItem;
    procs.GetDialogItemMenu = GetDialogItemMenu;
    procs.SetDialogItemMenu = SetDialogItemMenu;
    procs.AddDialogItemEntry = AddDialogItemEntry;
}
