#include "Platform/Host/Document/Text/Lines/Hyphens.h"

#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <cctype>
#include <hyphen.h>
#include <memory>
#include <string>

namespace {

using Patterns = std::unique_ptr<HyphenDict, decltype(&hnj_hyphen_free)>;

// They lie with the dictionaries.
Patterns ReadPatterns() {
    char folder[260] = "";
    const bool isKnown = GetMainDictionaryFolder(folder, sizeof folder);
    return {isKnown ? hnj_hyphen_load(NativePath(std::string(folder) + "/english.hyphens").c_str()) : nullptr,
            hnj_hyphen_free};
}

} // namespace

std::vector<bool> HyphensIn(std::string_view word, int16_t leastBefore, int16_t leastBehind) {
    static const Patterns patterns = ReadPatterns();
    std::vector<bool> places(word.size());
    const auto isPlain = [](char c) { return std::isalpha(uint8_t(c)) && uint8_t(c) < 0x80; };
    if (!patterns || !std::ranges::all_of(word, isPlain)) return places;
    std::string letters(word); // the patterns have small ones
    for (char& letter : letters) letter = char(std::tolower(letter));
    std::string marks(word.size() + 5, '0'); // odd digits stand for hyphens
    char** replacements = nullptr;           // English has none
    int *positions = nullptr, *cuts = nullptr;
    hnj_hyphen_hyphenate3(patterns.get(), letters.c_str(), int(letters.size()), marks.data(), nullptr,
                          &replacements, &positions, &cuts, leastBefore, leastBehind, 0, 0);
    for (size_t i = 0; i + 1 < word.size(); i++)
        places[i] = marks[i] & 1 && int(i) + 1 >= leastBefore && int(word.size() - i) - 1 >= leastBehind;
    return places;
}
