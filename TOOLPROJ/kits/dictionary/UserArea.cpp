#include "TOOLPROJ/kits/dictionary/UserArea.h"

#include "TOOLPROJ/kits/dictionary/TextLetters.h"

#include <algorithm>
#include <functional>

namespace {
constexpr int16_t kUserClassLength = 1;
constexpr uint8_t kFirstSmallAccented = 0xe0; // in texts
} // namespace

// The stored entry with its class.
std::string UserArea::EncodeClassDigits(const WordEntry& entry) const {
    return entry.Stored() + header.classAlphabet[size_t(entry.wordClass) % sizeof header.classAlphabet];
}

bool UserArea::Unpack(std::string_view area) {
    while (!area.empty()) {
        size_t last = 1;
        while (last < area.size() && !EndsGroup(uint8_t(area[last - 1]), uint8_t(area[last]))) ++last;
        if (last >= std::min(area.size(), kLongestGroup)) return false;
        char text[2 * kLongestGroup];
        const size_t length = DecodeGroup(header, area.substr(0, last + 1), false, text);
        WordEntry entry = StripEntrySuffix(header, {text, length}, kUserClassLength);
        // Words that were added before accents were left out have some.
        if (std::ranges::any_of(entry.word, [](uint8_t c) { return c >= kFirstSmallAccented; }))
            entry.word = ToDictionary(entry.word);
        if (AddWordEntry(entry) < 0) return false;
        area.remove_prefix(last + 1);
    }
    return true;
}

std::vector<WordEntry> UserArea::SortedEntries() const {
    std::vector<WordEntry> sorted;
    for (const auto& [key, kept] : entries) sorted.push_back(kept.entry);
    std::ranges::sort(sorted, [&](const WordEntry& first, const WordEntry& second) {
        return CompareWords(header, first.word, second.word) < 0;
    });
    return sorted;
}

std::string UserArea::Packed() const {
    std::string area;
    for (const WordEntry& entry : SortedEntries()) area += EncodeWord(header, EncodeClassDigits(entry));
    return area;
}

const WordEntry* UserArea::SearchUserWords(std::string_view word) const {
    const auto found = entries.find(CollationKey(header, word));
    return found == entries.end() ? nullptr : &found->second.entry;
}

int16_t UserArea::InsertUserEntry(const WordEntry& entry) {
    const std::string text = EncodeClassDigits(entry);
    if (text.size() > kLongestWord + 1) return -1;
    const size_t size = EncodedSize(header, text);
    if (size >= kLongestGroup) return -2;
    if (entries.try_emplace(CollationKey(header, entry.word), Kept{entry, size}).second)
        userAreaBytes += size;
    return 0;
}

int16_t UserArea::AddWordEntry(WordEntry entry) {
    for (; const WordEntry* found = SearchUserWords(entry.word); entry.word += kVariantMark)
        if (found->Stored() == entry.Stored()) return 1;
    return InsertUserEntry(entry);
}

WordEntry UserArea::Take(std::string_view word) {
    const auto node = entries.extract(CollationKey(header, word));
    userAreaBytes -= node.mapped().packedSize;
    return node.mapped().entry;
}

void UserArea::RemoveUserEntry(std::string word) {
    Take(word);
    while (SearchUserWords(word += kVariantMark)) {
        WordEntry variant = Take(word);
        variant.word.pop_back();
        InsertUserEntry(variant);
    }
}

std::vector<WordEntry> UserArea::TakeIgnoredWords() {
    std::vector<WordEntry> ignored;
    for (const auto& [key, kept] : entries)
        if (kept.entry.wordClass == kClassIgnored) ignored.push_back(kept.entry);
    // The last variant of a spelling first, since those behind it move up.
    std::ranges::sort(ignored, std::greater(), [](const WordEntry& entry) { return entry.word.size(); });
    for (const WordEntry& entry : ignored) RemoveUserEntry(entry.word);
    return ignored;
}

void UserArea::PurgeUserEntries(int32_t lowClass, int32_t highClass) {
    std::erase_if(entries, [&](const auto& item) {
        const auto& [entry, size] = item.second;
        const bool goes = entry.wordClass >= lowClass && entry.wordClass <= highClass;
        if (goes) userAreaBytes -= size;
        return goes;
    });
}
