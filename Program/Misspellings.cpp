#include "Program/Misspellings.h"

#include "Platform/Host/Desk/Dialogs/Labels.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cstdio>

namespace {
std::string WithSuggestions(HWND word) {
    std::string line = TextOf(word);
    const LRESULT count = SendMessageA(word, CB_GETCOUNT, 0, 0);
    for (LRESULT row = 0; row < count; row++) {
        char suggestion[256] = {};
        SendMessageA(word, CB_GETLBTEXT, WPARAM(row), reinterpret_cast<LPARAM>(suggestion));
        line += (row ? ", " : ": ") + std::string(suggestion);
    }
    return line;
}

// False when the window is no such dialog.
bool ListWord(HWND window) {
    const std::vector<LabelledItem> items = LabelledItems(window);
    const auto skip = std::ranges::find(items, "Skip", &LabelledItem::name);
    const auto word = std::ranges::find_if(
        items, [](const LabelledItem& item) { return ClassOf(item.control) == "ComboBox"; });
    if (skip == items.end() || word == items.end()) return false;
    std::puts(FromHostText(WithSuggestions(word->control)).c_str());
    return person::Click(window, GetDlgCtrlID(skip->control));
}
} // namespace

Misspellings::Misspellings() {
    user = person::SetReaction([this](HWND window) {
        const bool isListed = ListWord(window);
        hasFound = hasFound || isListed;
        return isListed || user(window);
    });
}

Misspellings::~Misspellings() {
    person::SetReaction(user);
}
