// The words that can change: the user's own, those ignored for now, and those found lately in the main
// dictionary. They are packed only in their file.
#pragma once

#include "TOOLPROJ/kits/dictionary/Packing.h"

#include <unordered_map>
#include <vector>

constexpr int32_t kClassIgnored = 0, kClassCached = 1, kClassUser = 9;

class UserArea {
public:
    explicit UserArea(const DictionaryHeader& header) : header(header) {}

    // False when the area is damaged.
    bool Unpack(std::string_view area);
    std::string Packed() const;
    size_t PackedSize() const { return userAreaBytes; }
    std::vector<WordEntry> SortedEntries() const;

    // Null when there is none. The word has its variant marks.
    const WordEntry* SearchUserWords(std::string_view word) const;
    // 0, or -1 and -2 for an entry that is too long as a text and when it is packed.
    int16_t InsertUserEntry(const WordEntry& entry);
    // As the next variant of its spelling; 1 when it is there already.
    int16_t AddWordEntry(WordEntry entry);
    // The variants behind it move up.
    void RemoveUserEntry(std::string word);
    std::vector<WordEntry> TakeIgnoredWords();
    // Only for classes that leave no variants behind.
    void PurgeUserEntries(int32_t lowClass, int32_t highClass);

private:
    struct Kept {
        WordEntry entry;
        size_t packedSize;
    };
    std::string EncodeClassDigits(const WordEntry& entry) const;
    WordEntry Take(std::string_view word);

    const DictionaryHeader& header;
    std::unordered_map<std::string, Kept> entries; // by collation key
    size_t userAreaBytes = 0;
};
