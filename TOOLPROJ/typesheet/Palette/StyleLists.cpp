#include "TOOLPROJ/typesheet/Palette/StyleLists.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/strings/FixedString.h"
#include "TOOLPROJ/typesheet/Texts.h"

namespace {
struct StyleListEntry {
    std::string name;
    int16_t kind;
};

// In UTF-8, as names with the letters of some alphabets are.
std::string PrefixOf(int16_t sides) {
    return NameToUTF8(LoadResString(sides == kTypeSide        ? kTextCharacterPrefix
                                    : sides == kParagraphSide ? kTextParagraphPrefix
                                                              : kTextBothPrefix)
                          .GetResString());
}

std::vector<StyleListEntry> SortedStyles() {
    std::vector<StyleListEntry> styles;
    const auto add = [&](const std::string& name, int16_t kind) {
        const auto known = std::ranges::find(styles, name, &StyleListEntry::name);
        (known == styles.end() ? styles.emplace_back(StyleListEntry{name, 0}) : *known).kind |= kind;
    };
    for (const TypeStyleRef style : TypeStyles()) add(NameOf(style), kTypeSide);
    for (const ParagraphStyleRef style : ParagraphStyles()) add(NameOf(style), kParagraphSide);
    std::ranges::stable_sort(styles, [](const StyleListEntry& first, const StyleListEntry& second) {
        return CompareNoCase(first.name.c_str(), second.name.c_str()) < 0;
    });
    return styles;
}

template <class IsWanted> bool SelectFirst(HWND dialog, int32_t item, IsWanted isWanted) {
    const std::vector<std::string> entries = EntriesOf(dialog, item);
    const auto found = std::ranges::find_if(entries, isWanted);
    if (found != entries.end()) host->SetDialogItemValue(dialog, item, double(found - entries.begin() + 1));
    return found != entries.end();
}
} // namespace

bool ContainsPlus(const std::string& entry) {
    return entry.find('+') != std::string::npos;
}

std::string WithoutMark(std::string entry) {
    std::erase(entry, '+');
    return entry;
}

bool IsValidStyleName(const std::string& name) {
    return !name.empty() && name[0] != ' ' && !ContainsPlus(name);
}

std::string EntryOf(int16_t sides, const std::string& name) {
    return NameFromUTF8(PrefixOf(sides) + NameToUTF8(name));
}

int16_t ClassifyStyleEntry(const std::string& entry) {
    for (const int16_t sides : {kTypeSide, kParagraphSide, kBothSides})
        if (NameToUTF8(entry).starts_with(PrefixOf(sides))) return sides;
    return 0;
}

std::string NameInEntry(const std::string& entry) {
    const int16_t sides = ClassifyStyleEntry(entry);
    return sides ? NameFromUTF8(NameToUTF8(entry).substr(PrefixOf(sides).size())) : entry;
}

StylePair StyleFromEntry(const std::string& entry) {
    if (!ClassifyStyleEntry(entry)) return {};
    return {FindTypeStyleByName(NameInEntry(entry)), FindParagraphStyleByName(NameInEntry(entry))};
}

void FillStylePopUp(HWND dialog, int32_t item, int16_t sides, bool withNone) {
    const std::string chosen = GetPopUpText(dialog, item);
    std::vector<std::string> entries;
    if (withNone) entries.emplace_back(LoadResString(kTextNoStyle));
    for (const auto& [name, kind] : SortedStyles())
        if (kind & sides) entries.push_back(EntryOf(kind, name));
    if (ContainsPlus(chosen) && std::ranges::count(entries, WithoutMark(chosen))) entries.push_back(chosen);
    SetEntries(dialog, item, entries);
    if (!SelectEntryByText(dialog, item, chosen)) host->SetDialogItemValue(dialog, item, 1);
}

std::vector<std::string> EntriesOf(HWND dialog, int32_t item) {
    std::vector<std::string> entries(
        size_t(std::max<LRESULT>(SendDlgItemMessageA(dialog, item, CB_GETCOUNT, 0, 0), 0)));
    for (size_t i = 0; i < entries.size(); i++) {
        entries[i].resize(size_t(SendDlgItemMessageA(dialog, item, CB_GETLBTEXTLEN, i, 0)));
        SendDlgItemMessageA(dialog, item, CB_GETLBTEXT, i, reinterpret_cast<LPARAM>(entries[i].data()));
    }
    return entries;
}

void SetEntries(HWND dialog, int32_t item, const std::vector<std::string>& entries) {
    if (entries == EntriesOf(dialog, item)) return;
    SendDlgItemMessageA(dialog, item, CB_RESETCONTENT, 0, 0);
    for (const std::string& entry : entries) host->AddDialogItemEntry(dialog, item, entry.c_str());
}

std::string GetPopUpText(HWND dialog, int32_t item) {
    const auto chosen = size_t(host->GetDialogItemValue(dialog, item));
    const std::vector<std::string> entries = EntriesOf(dialog, item);
    return chosen >= 1 && chosen <= entries.size() ? entries[chosen - 1] : "";
}

bool SelectEntryByText(HWND dialog, int32_t item, const std::string& entry) {
    return SelectFirst(dialog, item, [&](const std::string& other) { return other == entry; });
}

bool SelectEntryByName(HWND dialog, int32_t item, const std::string& name) {
    return SelectFirst(dialog, item, [&](const std::string& entry) {
        return ClassifyStyleEntry(entry) && NameInEntry(entry) == name;
    });
}
