#include "Platform/Windows/User/ListBox.h"
#include "Platform/Windows/User/Look.h"

#include <algorithm>
#include <cstring>
#include <strings.h>

namespace user {
bool ListBox::IsOwnerDrawn() const {
    return combo ? GetWindowLongA(combo, GWL_STYLE) & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE)
                 : Style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE);
}

bool ListBox::HasTexts() const {
    return !IsOwnerDrawn() ||
           (combo ? GetWindowLongA(combo, GWL_STYLE) & CBS_HASSTRINGS : Style() & LBS_HASSTRINGS);
}

bool ListBox::IsSorted() const {
    return combo ? GetWindowLongA(combo, GWL_STYLE) & CBS_SORT : Style() & LBS_SORT;
}

// The window that draws, measures and compares the items.
LRESULT ListBox::SendToOwner(UINT message, void* record) const {
    return SendMessageA(GetParent(Owner()), message, WPARAM(GetDlgCtrlID(Owner())), LPARAM(record));
}

int ListBox::Compare(const ListItem& item, LPARAM textOrData) const {
    if (HasTexts()) return strcasecmp(item.text.c_str(), reinterpret_cast<const char*>(textOrData));
    COMPAREITEMSTRUCT asked{OwnerType(), UINT(GetDlgCtrlID(Owner())), Owner(), 0, item.data,
                            0,           uintptr_t(textOrData)};
    return int(SendToOwner(WM_COMPAREITEM, &asked));
}

int ListBox::PlaceFor(LPARAM textOrData) const {
    if (!IsSorted()) return Count();
    const auto after = std::partition_point(
        items.begin(), items.end(), [&](const ListItem& item) { return Compare(item, textOrData) <= 0; });
    return int(after - items.begin());
}

int ListBox::MeasureItem(int item) const {
    const DWORD variable = combo ? DWORD(CBS_OWNERDRAWVARIABLE) : DWORD(LBS_OWNERDRAWVARIABLE);
    if (!IsOwnerDrawn() || !(DWORD(GetWindowLongA(Owner(), GWL_STYLE)) & variable)) return itemHeight;
    MEASUREITEMSTRUCT asked{OwnerType(),      UINT(GetDlgCtrlID(Owner())), UINT(item), 0,
                            UINT(itemHeight), items[size_t(item)].data};
    SendToOwner(WM_MEASUREITEM, &asked);
    return int(asked.itemHeight);
}

// After a change of the font, or at the start.
void ListBox::MeasureAll() {
    itemHeight = TextMeasure(font).LineHeight();
    const DWORD fixed = combo ? DWORD(CBS_OWNERDRAWFIXED) : DWORD(LBS_OWNERDRAWFIXED);
    if (DWORD(GetWindowLongA(Owner(), GWL_STYLE)) & fixed) {
        MEASUREITEMSTRUCT asked{OwnerType(), UINT(GetDlgCtrlID(Owner())), 0, 0, UINT(itemHeight), 0};
        SendToOwner(WM_MEASUREITEM, &asked);
        itemHeight = std::max(int(asked.itemHeight), 1);
    }
    for (int i = 0; i < Count(); i++) items[size_t(i)].height = MeasureItem(i);
}

int ListBox::Insert(int place, LPARAM textOrData) {
    ListItem item;
    if (HasTexts())
        item.text = reinterpret_cast<const char*>(textOrData);
    else
        item.data = uintptr_t(textOrData);
    items.insert(items.begin() + place, std::move(item));
    items[size_t(place)].height = MeasureItem(place);
    if (place <= current) current++;
    UpdateScrollBar();
    Redraw();
    return place;
}

void ListBox::Remove(int item) {
    const ListItem removed = items[size_t(item)];
    items.erase(items.begin() + item);
    if (item == current)
        current = -1;
    else if (item < current)
        current--;
    UpdateScrollBar();
    Redraw();
    if (!IsOwnerDrawn() && removed.data == 0) return;
    DELETEITEMSTRUCT told{OwnerType(), UINT(GetDlgCtrlID(Owner())), UINT(item), Owner(), removed.data};
    SendToOwner(WM_DELETEITEM, &told);
}

void ListBox::RemoveAll() {
    if (IsOwnerDrawn())
        while (!items.empty()) Remove(Count() - 1);
    items.clear();
    current = anchor = -1;
    top = 0;
    UpdateScrollBar();
    Redraw();
}

// From the item after the given one on, and then from the start.
int ListBox::FindText(int after, const char* text, bool whole) const {
    const size_t length = std::strlen(text);
    for (int i = 1; i <= Count(); i++) {
        const int place = (std::max(after, -1) + i) % Count();
        const std::string& candidate = items[size_t(place)].text;
        if (strncasecmp(candidate.c_str(), text, length) == 0 && (!whole || candidate.size() == length))
            return place;
    }
    return LB_ERR;
}

LRESULT ListBox::GiveText(int item, char* buffer) const {
    const ListItem& found = items[size_t(item)];
    if (HasTexts())
        std::strcpy(buffer, found.text.c_str());
    else
        std::memcpy(buffer, &found.data, sizeof found.data);
    return HasTexts() ? LRESULT(found.text.size()) : LRESULT(sizeof found.data);
}

LRESULT ListBox::HandleItems(UINT message, WPARAM wParam, LPARAM lParam) {
    const char* text = reinterpret_cast<const char*>(lParam);
    switch (message) {
    case LB_ADDSTRING:
        return Insert(PlaceFor(lParam), lParam);
    case LB_INSERTSTRING:
        return int(wParam) == -1        ? Insert(Count(), lParam)
               : wParam <= items.size() ? Insert(int(wParam), lParam)
                                        : LB_ERR;
    case LB_DELETESTRING:
        if (!IsItem(wParam)) return LB_ERR;
        Remove(int(wParam));
        return Count();
    case LB_RESETCONTENT:
        RemoveAll();
        return 0;
    case LB_GETCOUNT:
        return Count();
    case LB_GETTEXT:
        return IsItem(wParam) ? GiveText(int(wParam), reinterpret_cast<char*>(lParam)) : LB_ERR;
    case LB_GETTEXTLEN:
        return IsItem(wParam) ? LRESULT(items[wParam].text.size()) : LB_ERR;
    case LB_FINDSTRING:
    case LB_FINDSTRINGEXACT:
        return FindText(int(wParam), text, message == LB_FINDSTRINGEXACT);
    case LB_GETITEMDATA:
        return IsItem(wParam) ? LRESULT(items[wParam].data) : LB_ERR;
    case LB_SETITEMDATA:
        if (!IsItem(wParam)) return LB_ERR;
        items[wParam].data = uintptr_t(lParam);
        return 0;
    case LB_GETITEMHEIGHT:
        return IsItem(wParam) ? items[wParam].height : itemHeight;
    case LB_SETITEMHEIGHT:
        itemHeight = int(LOWORD(uintptr_t(lParam)));
        for (ListItem& item : items) item.height = itemHeight;
        UpdateScrollBar();
        Redraw();
        return 0;
    default:
        return HandleSelection(message, wParam, lParam);
    }
}
} // namespace user
