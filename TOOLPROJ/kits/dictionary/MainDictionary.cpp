#include "TOOLPROJ/kits/dictionary/MainDictionary.h"

#include <algorithm>
#include <cstring>
#include <tuple>
#include <utility>

namespace {
constexpr uint8_t kUnreadByte = 0x0c; // ends a group, so that every walk stops

uint32_t IndexKey(const DictionaryHeader& header, std::string_view word) {
    uint32_t key = 0;
    for (size_t i = 0; i < kIndexKeyBytes; ++i)
        key = key << 8 | header.collation[i < word.size() ? uint8_t(word[i]) : 0];
    return key;
}
} // namespace

bool MainDictionary::FitsFile(const DictionaryHeader& header, int64_t fileSize) {
    return header.indexBytes >= 0 && header.indexBytes <= header.dataBytes && header.options.identity != 0 &&
           int64_t(sizeof header) + header.dataBytes + header.indexBytes <= fileSize;
}

MainDictionary::MainDictionary(const DictionaryHeader& header, FileReader read, DamageReporter report)
    : header(header), read(std::move(read)), report(std::move(report)) {}

bool MainDictionary::ReadBlockIndex() {
    std::string keys(size_t(header.indexBytes), 0);
    if (!read(int64_t(sizeof header) + header.dataBytes, keys.size(), keys.data())) return false;
    for (size_t at = 0; at + kIndexKeyBytes <= keys.size(); at += kIndexKeyBytes)
        blockIndex.push_back(IndexKey(header, std::string_view(keys).substr(at)));
    return true;
}

void MainDictionary::LoadMainWordArea() {
    header.options.mainAreaLoaded = 1;
    if (!mainArea.empty()) return;
    std::string area(size_t(header.dataBytes), 0);
    if (read(sizeof header, area.size(), area.data())) mainArea = std::move(area);
}

void MainDictionary::ReleaseMainWordArea() {
    header.options.mainAreaLoaded = 0;
    std::string().swap(mainArea);
}

void MainDictionary::Report(DictionaryDamage damage) {
    if (const DamageReporter once = std::exchange(report, nullptr)) once(damage);
}

uint8_t MainDictionary::ReadFromFile(int32_t position) {
    if (const int32_t block = position / kBlockBytes; block != cachedBlock) {
        const int32_t start = block * kBlockBytes;
        const auto count = size_t(std::min(kBlockBytes, header.dataBytes - start));
        cachedBlock = read(int64_t(sizeof header) + start, count, blockCache) ? block : -1;
    }
    return cachedBlock < 0 ? kUnreadByte : blockCache[position % kBlockBytes];
}

int32_t MainDictionary::FindGroupStart(int32_t position) {
    if (position < 2) return 0;
    const int32_t farthest = std::max(position - int32_t(kLongestGroup), 1);
    uint8_t byte = ReadDataByte(position - 1);
    for (int32_t start = position; start > farthest; --start) {
        const uint8_t before = ReadDataByte(start - 2);
        if (EndsGroup(before, byte)) return start;
        byte = before;
    }
    return farthest == 1 ? 0 : farthest;
}

// The group around a position. Its end lies behind the position also when it is damaged.
MainDictionary::Group MainDictionary::ReadGroupBytes(int32_t position, bool stopAtMarker) {
    const int32_t start = FindGroupStart(position);
    const auto most = std::min(kLongestGroup, size_t(header.dataBytes - start));
    char packed[kLongestGroup];
    size_t count = 0;
    bool isWhole = false;
    for (uint8_t before = 0; count < most && !isWhole; ++count) {
        const uint8_t byte = ReadDataByte(start + int32_t(count));
        packed[count] = char(byte);
        isWhole = EndsGroup(std::exchange(before, byte), byte);
    }
    if (!isWhole)
        Report(mainArea.empty() ? DictionaryDamage::kGroupInFile : DictionaryDamage::kGroupInMemory);
    return {start,
            std::max(start + int32_t(count), position + 1),
            {decoded, DecodeGroup(header, {packed, count}, stopAtMarker, decoded)}};
}

void MainDictionary::ExpandGroup(int32_t position) {
    const Group group = ReadGroupBytes(position, false);
    groupStart = group.start;
    groupEnd = group.end;
    entries.clear();
    char* entry = expansionBuffer;
    size_t length = 0;
    for (const char character : group.text) {
        if (uint8_t(character) < kFrontCode) {
            if (length < kLongestWord) entry[length++] = character;
            continue;
        }
        entries.emplace_back(entry, length);
        entry += length + 1;
        if (size_t(entry - expansionBuffer) > kLongestExpansion) return Report(DictionaryDamage::kExpansion);
        length -= std::min<size_t>(uint8_t(character) - kFrontCode, length);
        std::memcpy(entry, entries.back().data(), length);
    }
    entries.emplace_back(entry, length);
}

WordEntry MainDictionary::GetGroupWord(size_t number) const {
    return StripEntrySuffix(header, entries[number], header.classLength);
}

// Positions before and behind the groups that may hold the word.
std::pair<int32_t, int32_t> MainDictionary::SearchBlockIndex(std::string_view word) const {
    const uint32_t key = IndexKey(header, word);
    const auto first = std::partition_point(blockIndex.begin(), blockIndex.end(),
                                            [key](uint32_t other) { return other < key; });
    const auto behind = std::find_if(first, blockIndex.end(), [key](uint32_t other) { return other != key; });
    const auto clipped = [&](int64_t position) {
        return int32_t(std::min<int64_t>(position, header.dataBytes));
    };
    return {clipped((first - blockIndex.begin()) * kBlockBytes - 1),
            clipped((behind - blockIndex.begin() + 1) * kBlockBytes + 2)};
}

// Leaves the group expanded.
MainDictionary::Place MainDictionary::LocateNearMainWord(std::string_view word) {
    const auto orderOf = [&](std::string_view entry) {
        // Most entries are bare words.
        if (!header.classLength && !header.ignoreMarker && !entry.ends_with(kCapitalMark) &&
            !entry.ends_with('.'))
            return CompareWords(header, entry, word);
        return CompareWords(header, StripEntrySuffix(header, entry, header.classLength).word, word);
    };
    auto [start, end] = SearchBlockIndex(word);
    if (end > 1) --end;
    bool hasEndMoved = false;
    while (end - start > 1) {
        const Group group = ReadGroupBytes(start + (end - start) / 2, true);
        const int order = orderOf(group.text);
        if (order <= 0) start = group.end - 1;
        if (order >= 0) end = order == 0 ? start : group.start - 1;
        hasEndMoved |= order >= 0;
    }
    ExpandGroup(std::clamp(hasEndMoved ? end - 1 : start - 1, 0, header.dataBytes - 1));
    const auto found = std::partition_point(entries.begin(), entries.end(),
                                            [&](std::string_view entry) { return orderOf(entry) < 0; });
    return {groupStart, size_t(found - entries.begin())};
}

std::optional<WordEntry> MainDictionary::SearchMainDictionary(std::string_view word) {
    if (header.dataBytes == 0) return {};
    const size_t number = LocateNearMainWord(word).wordNumber;
    if (number == entries.size()) return {};
    WordEntry entry = GetGroupWord(number);
    if (CompareWords(header, entry.word, word) != 0) return {};
    return entry;
}

std::vector<WordEntry> MainDictionary::WordsNear(std::string_view word, size_t count) {
    std::vector<WordEntry> words;
    if (header.dataBytes == 0) return words;
    auto [group, number] = LocateNearMainWord(word);
    if (number == 0 && group > 0) {
        ExpandGroup(group - 1);
        number = entries.size();
    }
    for (number -= number > 0; words.size() < count; ++number) {
        if (number == entries.size()) {
            if (groupEnd >= header.dataBytes) break;
            ExpandGroup(groupEnd);
            number = 0;
        }
        words.push_back(GetGroupWord(number));
    }
    return words;
}
