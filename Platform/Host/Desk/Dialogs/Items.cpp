// What all kinds of items have in common: value, range, text, state and place.
#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/Labels.h"

#include <algorithm>
#include <iterator>
#include <vector>

// Item 0 is the dialog itself.
static HWND WindowOf(HWND dialog, int32_t item) {
    return item == 0 ? dialog : ControlOf(dialog, item);
}

double GetDialogItemValue(HWND dialog, int32_t item) {
    const auto found = FindItem(dialog, item);
    return found ? found->GetValue() : 0;
}

void SetDialogItemValue(HWND dialog, int32_t item, double value) {
    if (const auto found = FindItem(dialog, item)) found->SetValue(value);
}

static void SetRange(HWND dialog, int32_t item, auto change) {
    const auto found = FindItem(dialog, item);
    if (!found) return;
    NumberRange range = found->GetRange();
    change(range);
    found->SetRange(range);
}

static void SetDialogItemRange(HWND dialog, int32_t item, double minimum, double maximum, int32_t decimals,
                               double) {
    SetRange(dialog, item, [&](NumberRange& range) { range = {minimum, maximum, decimals}; });
}

static std::vector<std::shared_ptr<DialogItem>> ItemsOf(HWND dialog) {
    std::vector<std::shared_ptr<DialogItem>> items;
    for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (auto item = FindItem(child))
            items.push_back(std::move(item));
        else // a page or panel
            std::ranges::move(ItemsOf(child), std::back_inserter(items));
    return items;
}

bool ValidateDialogEntries(HWND dialog) {
    // What the user can't get at he can't mend.
    const auto isWithinReach = [](HWND control) {
        return IsWindowVisible(control) && IsWindowEnabled(control);
    };
    for (const auto& item : ItemsOf(dialog))
        if (isWithinReach(item->control) && !item->Validate()) return false;
    return true;
}

void GetDialogItemText(HWND dialog, int32_t item, char* text, int32_t size) {
    if (size > 0) *text = 0;
    GetWindowTextA(WindowOf(dialog, item), text, size);
}

void SetDialogItemText(HWND dialog, int32_t item, const char* text) {
    const auto found = item == 0 ? nullptr : FindItem(dialog, item);
    if (found) return found->SetText(text);
    const HWND window = WindowOf(dialog, item);
    // Modules show names and the like there, whose "&" is to be seen.
    if (ClassOf(window) == "Static")
        SetWindowLongA(window, GWL_STYLE, GetWindowLongA(window, GWL_STYLE) | SS_NOPREFIX);
    SetWindowTextA(window, text);
}

void SelectDialogItemText(HWND dialog, int32_t item, int32_t start, int32_t end) {
    SetFocus(ControlOf(dialog, item));
    SendMessageA(ControlOf(dialog, item), EM_SETSEL, WPARAM(start), end);
}

static void ShowDialogItem(HWND dialog, int32_t item) {
    ShowWindow(WindowOf(dialog, item), SW_SHOWNA);
}

static void DisableDialogItem(HWND dialog, int32_t item) {
    const HWND window = WindowOf(dialog, item), focus = GetFocus();
    const bool hadKeys = focus && (focus == window || IsChild(window, focus));
    EnableWindow(window, FALSE);
    if (hadKeys) KeepKeysIn(dialog);
}

static RECT PlaceOf(HWND dialog, int32_t item) {
    if (item != 0) return PlaceInParent(ControlOf(dialog, item));
    RECT area{};
    GetClientRect(dialog, &area);
    return area;
}

static void SetDialogItemRect(HWND dialog, int32_t item, const ShortRect* bounds) {
    MoveWindow(ControlOf(dialog, item), bounds->left, bounds->top, bounds->right - bounds->left,
               bounds->bottom - bounds->top, TRUE);
}

static void MoveDialogItem(HWND dialog, int32_t item, int32_t left, int32_t top) {
    SetWindowPos(ControlOf(dialog, item), {}, left, top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

static void PositionDialogOver(HWND dialog, HWND window) {
    RECT place;
    GetWindowRect(window, &place);
    SetWindowPos(dialog, {}, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

static void GetWindowBounds(HWND window, ShortRect* screenBounds) {
    RECT place{};
    GetWindowRect(window, &place);
    *screenBounds = ToShort(place);
}

static void ConvertPointToItem(HWND dialog, int32_t item, ShortPoint* screenPoint) {
    POINT point{screenPoint->h, screenPoint->v};
    ScreenToClient(WindowOf(dialog, item), &point);
    *screenPoint = {int16_t(point.y), int16_t(point.x)};
}

static void InvalidateDialogItem(HWND dialog, int32_t item) {
    RedrawWindow(WindowOf(dialog, item), nullptr, {}, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

static void DrawDialogItem(HWND dialog, int32_t item) {
    if (item != 0) InvalidateDialogItem(dialog, item);
    // A background that is yet to be drawn would wipe the item out.
    if (GetUpdateRect(dialog, nullptr, FALSE)) item = 0;
    RedrawWindow(WindowOf(dialog, item), nullptr, {}, RDW_UPDATENOW | RDW_ALLCHILDREN);
}

HWND GetDialogWindow(HWND dialog) {
    return GetAncestor(dialog, GA_ROOT);
}

static void BuildPlaces(DialogProcs& procs) {
    procs.GetDialogItemRect = [](HWND dialog, int32_t item, ShortRect* bounds) {
        *bounds = ToShort(PlaceOf(dialog, item));
    };
    procs.SetDialogItemRect = SetDialogItemRect;
    procs.MoveDialogItem = MoveDialogItem;
    procs.PositionDialogOver = PositionDialogOver;
    procs.GetWindowBounds = GetWindowBounds;
    procs.ConvertPointToItem = ConvertPointToItem;
    procs.DrawDialogItem = DrawDialogItem;
    procs.InvalidateDialogItem = InvalidateDialogItem;
    procs.GetDialogItemWindow = [](HWND dialog, int32_t item) { return ControlOf(dialog, item); };
    procs.GetControlItemId = [](HWND control) { return int32_t(GetDlgCtrlID(control)); };
    procs.GetDialogWindow = GetDialogWindow;
    procs.GetFocusControl = [] { return GetFocus(); };
}

void BuildItems(DialogProcs& procs) {
    procs.GetDialogItemValue = GetDialogItemValue;
    procs.SetDialogItemValue = SetDialogItemValue;
    procs.SetDialogItemRange = SetDialogItemRange;
    procs.SetDialogItemMinimum = [](HWND dialog, int32_t item, double minimum) {
        SetRange(dialog, item, [minimum](NumberRange& range) { range.minimum = minimum; });
    };
    procs.SetDialogItemMaximum = [](HWND dialog, int32_t item, double maximum) {
        SetRange(dialog, item, [maximum](NumberRange& range) { range.maximum = maximum; });
    };
    procs.ValidateDialogEntries = ValidateDialogEntries;
    procs.GetDialogItemText = GetDialogItemText;
    procs.SetDialogItemText = SetDialogItemText;
    procs.SetDialogItemTextLimit = [](HWND dialog, int32_t item, int32_t characters) {
        SendMessageA(ControlOf(dialog, item), EM_LIMITTEXT, WPARAM(characters), 0);
    };
    procs.SelectDialogItemText = SelectDialogItemText;
    procs.EnableDialogItem = [](HWND dialog, int32_t item) { EnableWindow(WindowOf(dialog, item), TRUE); };
    procs.DisableDialogItem = DisableDialogItem;
    procs.IsDialogItemEnabled = [](HWND dialog, int32_t item) {
        return IsWindowEnabled(WindowOf(dialog, item)) != 0;
    };
    procs.ShowDialogItem = ShowDialogItem;
    procs.HideDialogItem = [](HWND dialog, int32_t item) { ShowWindow(WindowOf(dialog, item), SW_HIDE); };
    procs.IsDialogItemShown = [](HWND dialog, int32_t item) {
        return IsWindowVisible(WindowOf(dialog, item)) != 0;
    };
    procs.FocusDialogItem = [](HWND dialog, int32_t item) { SetFocus(ControlOf(dialog, item)); };
    BuildPlaces(procs);
}
