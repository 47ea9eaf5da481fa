#include "Platform/Windows/User/ListBox.h"

#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>
#include <cstring>
#include <strings.h>
#include <utility>

namespace user {
int ListBox::Insert(int place, ListItem item) {
    items.insert(items.begin() + place, std::move(item));
    if (place <= current) current++;
    UpdateScrollBar();
    Redraw();
    return place;
}

void ListBox::Remove(int item) {
    items.erase(items.begin() + item);
    if (item == current)
        current = -1;
    else if (item < current)
        current--;
    UpdateScrollBar();
    Redraw();
}

void ListBox::RemoveAll() {
    items.clear();
    current = -1;
    top = 0;
    UpdateScrollBar();
    Redraw();
}

// From the item after the given one on, and then from the start. What is shown is compared, whatever its
// bytes.
int ListBox::FindText(int after, const char* text, bool whole) const {
    const std::string wanted = NameToUTF8(text);
    for (int i = 1; i <= Count(); i++) {
        const int place = (std::max(after, -1) + i) % Count();
        const std::string candidate = NameToUTF8(items[size_t(place)].text);
        if (strncasecmp(candidate.c_str(), wanted.c_str(), wanted.size()) == 0 &&
            (!whole || candidate.size() == wanted.size()))
            return place;
    }
    return LB_ERR;
}

LRESULT ListBox::HandleItems(UINT message, WPARAM wParam, LPARAM lParam) {
    const char* text = reinterpret_cast<const char*>(lParam);
    switch (message) {
    case LB_ADDSTRING:
        return Insert(Count(), {text});
    case CB_ADDSEPARATOR:
        return Insert(Count(), {.text = "", .isSeparator = true});
    case LB_INSERTSTRING:
        return int(wParam) == -1        ? Insert(Count(), {text})
               : wParam <= items.size() ? Insert(int(wParam), {text})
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
        if (!IsItem(wParam)) return LB_ERR;
        std::strcpy(reinterpret_cast<char*>(lParam), items[wParam].text.c_str());
        return LRESULT(items[wParam].text.size());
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
    default:
        return HandleSelection(message, wParam, lParam);
    }
}
} // namespace user
