// The word area of a main dictionary, searched in its packed form: in memory, or block by block in its file.
#pragma once

#include "TOOLPROJ/kits/dictionary/Packing.h"

#include <functional>
#include <optional>
#include <vector>

enum class DictionaryDamage { kGroupInMemory, kGroupInFile, kExpansion };

class MainDictionary {
public:
    // Reads bytes of the file; false when they aren't all there.
    using FileReader = std::function<bool(int64_t offset, size_t count, void* bytes)>;
    using DamageReporter = std::function<void(DictionaryDamage)>;

    static bool FitsFile(const DictionaryHeader& header, int64_t fileSize);
    // Damage is reported once; the search goes on with what could be read.
    MainDictionary(const DictionaryHeader& header, FileReader read, DamageReporter report);
    bool ReadBlockIndex();

    void LoadMainWordArea();
    void ReleaseMainWordArea();

    std::optional<WordEntry> SearchMainDictionary(std::string_view word);
    // From the one before the word's place on.
    std::vector<WordEntry> WordsNear(std::string_view word, size_t count);

    DictionaryHeader header;

private:
    struct Group {
        int32_t start, end;
        std::string_view text; // holds until the next group is read
    };
    struct Place {
        int32_t group;     // a position in it
        size_t wordNumber; // of the first word there that doesn't sort before the one sought
    };

    uint8_t ReadDataByte(int32_t position) {
        return mainArea.empty() ? ReadFromFile(position) : uint8_t(mainArea[size_t(position)]);
    }
    uint8_t ReadFromFile(int32_t position);
    int32_t FindGroupStart(int32_t position);
    Group ReadGroupBytes(int32_t position, bool stopAtMarker);
    void ExpandGroup(int32_t position);
    WordEntry GetGroupWord(size_t number) const;
    std::pair<int32_t, int32_t> SearchBlockIndex(std::string_view word) const;
    Place LocateNearMainWord(std::string_view word);
    void Report(DictionaryDamage damage);

    FileReader read;
    DamageReporter report;
    std::vector<uint32_t> blockIndex; // collated keys
    std::string mainArea;             // empty while words come from the file
    uint8_t blockCache[kBlockBytes] = {};
    int32_t cachedBlock = -1;

    char decoded[2 * kLongestGroup] = {};
    // The entries of the group that was expanded last.
    char expansionBuffer[kLongestExpansion + kLongestWord + 1] = {};
    std::vector<std::string_view> entries;
    int32_t groupStart = 0, groupEnd = 0;
};
