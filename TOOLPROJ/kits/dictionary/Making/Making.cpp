#include "TOOLPROJ/kits/dictionary/Making/Making.h"

#include "TOOLPROJ/kits/dictionary/Engine.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"
#include "TOOLPROJ/kits/dictionary/TextLetters.h"

#include <algorithm>
#include <bit>
#include <fstream>
#include <map>
#include <set>

static_assert(std::endian::native == std::endian::little, "the headers are written as they lie in memory");

namespace {
constexpr int16_t kEnglishIdentity = 1033;
constexpr size_t kWordsInGroup = 8; // more make the file smaller and each search slower
constexpr size_t kMostDropped = 15;

// User dictionaries are packed with these codes too: other ones need another identity. The most frequent
// characters come first; the end code takes the twelfth place of the second row.
constexpr std::string_view kOneNibble = "esinratlod\xf1\xf2\xf3\xf0g";
constexpr std::string_view kTwoNibbles{"\xefymcuhpb\xf4\xf5k\0\xf6"
                                       "fw",
                                       15};

// Lists of words have none with periods. Those that end in the only one are words without it.
constexpr const char* kAbbreviations[] = {"a.k.a.",   "a.m.", "e.g.", "i.e.", "p.m.",  "A.D.", "B.A.",
                                          "B.C.",     "D.C.", "M.A.", "M.D.", "Ph.D.", "P.O.", "P.S.",
                                          "R.S.V.P.", "U.K.", "U.N.", "U.S.", "U.S.A."};

// The first 256 letters of Unicode have the same codes in texts; a word with another one isn't taken.
std::string FromUtf8(std::string_view line) {
    constexpr char kLead = '\xc3', kShift = 0x40, kNone = '\x80';
    std::string text;
    for (size_t i = 0; i < line.size(); ++i)
        text += line[i] == kLead && i + 1 < line.size() ? char(line[++i] + kShift)
                : uint8_t(line[i]) < 0x80               ? line[i]
                                                        : kNone;
    return text;
}

DictionaryOptions OptionsFor(int16_t identity) {
    DictionaryOptions options{};
    options.lookupScale = 1;
    options.wantedOpenMode = kOpenReadOnly;
    options.identity = identity;
    return options;
}

DictionaryHeader EnglishHeader() {
    DictionaryHeader header{};
    header.options = OptionsFor(kEnglishIdentity);
    header.classRadix = int32_t(std::string_view("0123456789ABCDEF").copy(header.classAlphabet, 16));
    for (int c = 0; c < 256; ++c) header.collation[c] = uint8_t(Lower(char(c)));
    header.collation[uint8_t(kCurlyApostrophe)] = '\'';
    std::swap(header.collation[uint8_t('?')],
              header.collation[uint8_t('/')]); // as the substitutions are sorted
    for (uint8_t i = 0; i < 15; ++i) {
        header.oneNibbleCode[header.oneNibbleChars[i] = uint8_t(kOneNibble[i])] = i + 1;
        header.twoNibbleCode[header.twoNibbleChars[i] = uint8_t(kTwoNibbles[i])] = i + 1;
    }
    return header;
}

// Possessives go with their words. Of one spelling the form without capitals comes first.
std::vector<WordEntry> SortedEntries(const DictionaryHeader& header, const std::vector<std::string>& words) {
    std::map<std::string, std::set<std::string, std::greater<>>> spellings;
    for (const std::string& word : words)
        if (const BareWord bare = StripPunctuation(word); !bare.word.empty())
            spellings[CollationKey(header, bare.word)].insert(bare.Written());
    std::vector<WordEntry> entries;
    for (const auto& [key, forms] : spellings)
        for (size_t variant = 0; const std::string& form : forms)
            entries.emplace_back(StripPunctuation(form)).word.append(variant++, kVariantMark);
    return entries;
}

// Adds the entries of one group to its text, and answers the first that isn't in it.
size_t FrontCode(const std::vector<WordEntry>& entries, size_t first, std::string& group) {
    std::string previous = group = entries[first].Stored();
    size_t next = first + 1;
    for (; next < std::min(entries.size(), first + kWordsInGroup); ++next) {
        const std::string stored = entries[next].Stored();
        const auto kept = size_t(std::ranges::mismatch(previous, stored).in1 - previous.begin());
        // No character takes more than two bytes.
        if (previous.size() - kept > kMostDropped || 2 * (group.size() + stored.size() + 2) > kLongestGroup)
            break;
        group += char(kFrontCode + previous.size() - kept) + stored.substr(kept);
        previous = stored;
    }
    return next;
}

template <class Header> std::string BytesOf(const Header& header) {
    return {reinterpret_cast<const char*>(&header), sizeof header};
}
} // namespace

std::vector<std::string> ReadWordList(const std::string& path) {
    std::vector<std::string> words;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (const std::string word = ToDictionary(FromUtf8(line));
            !word.empty() && std::ranges::all_of(word, [](uint8_t c) { return c > ' ' && c < 0x7f; }))
            words.push_back(word);
    if (!words.empty()) words.insert(words.end(), std::begin(kAbbreviations), std::end(kAbbreviations));
    return words;
}

std::string MakeMainDictionary(const std::vector<std::string>& words) {
    DictionaryHeader header = EnglishHeader();
    const std::vector<WordEntry> entries = SortedEntries(header, words);
    std::string area, index, group;
    for (size_t next = 0; next < entries.size();) {
        next = FrontCode(entries, next, group);
        area += EncodeWord(header, group);
        // A block's key is the last word of the group in which it ends.
        std::string key = entries[next - 1].word;
        key.resize(kIndexKeyBytes);
        const size_t blocks = (area.size() + (next == entries.size() ? kBlockBytes - 1 : 0)) / kBlockBytes;
        while (index.size() < blocks * kIndexKeyBytes) index += key;
    }
    header.dataBytes = int32_t(area.size());
    header.indexBytes = int32_t(index.size());
    return BytesOf(header) + area + index;
}

std::string MakeEmptyUserDictionary() {
    return BytesOf(UserDictionaryHeader{0, OptionsFor(kFreshIdentity), {}});
}
