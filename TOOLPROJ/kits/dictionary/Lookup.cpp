// Whether a token is spelled correctly.
#include "TOOLPROJ/kits/dictionary/Engine.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"

#include <algorithm>
#include <map>

namespace {
using Text = std::string_view;

constexpr int32_t kCorrect = 1, kNotFound = -1;
constexpr size_t kCacheLimit = 100000, kCacheRoom = 1000; // bytes of the packed user area
constexpr Text kApostrophes = "'\xd5", kClosingQuotes = "\"\xd3'\xd5", kSentenceMarks = ",.!?";
constexpr Text kDashes[] = {"--", "\xd0\xd0", "\xd0", "\xd1"};
constexpr Text kLongDashes = "\xd0\xd1";

bool DropFirst(Text& text, Text start) {
    const bool isThere = text.starts_with(start);
    if (isThere) text.remove_prefix(start.size());
    return isThere;
}

bool DropLast(Text& text, Text end) {
    const bool isThere = text.ends_with(end);
    if (isThere) text.remove_suffix(end.size());
    return isThere;
}

bool DropLastOf(Text& text, Text set) {
    const bool isThere = !text.empty() && IsOneOf(text.back(), set);
    text.remove_suffix(isThere);
    return isThere;
}

void StripLeading(Text& token) {
    if (!token.empty() && IsLetter(token[0])) return; // as most do
    while (DropFirst(token, " ")) {
    }
    while (DropFirst(token, "\"") || DropFirst(token, "'")) { // a quotation may begin with another
    }
    if (token.starts_with("...")) token.remove_prefix(std::min(token.find_first_not_of('.'), token.size()));
    for (const Text dash : kDashes)
        if (DropFirst(token, dash)) break;
}

// Answers whether there was one.
bool StripPossessive(Text& token) {
    if (token.size() < 2) return false;
    const char before = token[token.size() - 2], last = token.back();
    if (!IsOneOf(before, kApostrophes) || Lower(last) != 's')
        return Lower(before) == 's' && DropLastOf(token, kApostrophes);
    token.remove_suffix(2);
    return true;
}

// The marks of a sentence stand before the closing quote or behind it.
void StripClosingQuotes(Text& token) {
    for (size_t quote; (quote = token.find_last_not_of(kSentenceMarks)) != Text::npos &&
                       IsOneOf(token[quote], kClosingQuotes);)
        token = token.substr(0, quote);
}

// Answers whether the token ended in a period.
bool StripTrailing(Text& token) {
    if (IsLetter(token.back())) return StripPossessive(token) && DropLast(token, ".");
    DropLast(token, " ");
    if (!token.empty() && IsDigit(token.back())) {
        // Digits behind the end of a sentence are the number of a footnote.
        const size_t before = token.find_last_not_of("0123456789");
        if (before == Text::npos || !IsOneOf(token[before], "\"\xd3.!?")) return false;
        token = token.substr(0, before + 1);
    }
    StripClosingQuotes(token);
    while (DropLastOf(token, ",!?")) {
    }
    bool hasPeriod = false;
    if (token.ends_with("..."))
        token = token.substr(0, token.find_last_not_of('.') + 1);
    else
        hasPeriod = DropLast(token, ".");
    for (const Text dash : kDashes)
        if (DropLast(token, dash)) break;
    return StripPossessive(token) ? hasPeriod || DropLast(token, ".") : hasPeriod; // "the U.S.'s"
}

// The length of the number that the token begins with.
size_t NumberLength(Text token) {
    if (!IsDigit(token[0]) && !(token[0] == '-' && IsDigit(token[1]))) return 0;
    return std::min(token.find_first_not_of("0123456789.-\xd0,"), token.size());
}

// kCorrect, what is wrong with one or two characters after a number, or 0 for more of them.
int32_t CheckNumberEnding(Text number, Text ending) {
    if (ending.empty()) return kCorrect;
    if (ending.size() == 1) return IsOneOf(ending[0], "kKs'\xd5\"\xd3") ? kCorrect : kLookupBadNumberLetter;
    if (ending.size() > 2) return 0;
    const std::string ordinal(OrdinalEnding(number)), lowered = Lowered(std::string(ending));
    const bool isTime = number.size() == 2 && (lowered == "am" || lowered == "pm");
    const bool isDrive = ending == "WD" && IsOneOf(number.back(), "24");
    return ending == ordinal || ending == Raised(ordinal) || isTime || isDrive ? kCorrect : kLookupBadOrdinal;
}

// 0 when the entry is the token's own form. `word` is the token as it was searched for.
int32_t CheckForm(const WordEntry& entry, Text word, bool hasCapital, bool hasPeriod) {
    if (entry.capitalFlag && !hasCapital) return kLookupNeedsCapital;
    if (entry.periodFlag && !hasPeriod) return kLookupNeedsPeriod;
    size_t caseDiffPosition = std::min(word.size(), entry.word.size());
    while (caseDiffPosition > 0 && word[caseDiffPosition - 1] == entry.word[caseDiffPosition - 1])
        --caseDiffPosition;
    if (caseDiffPosition == 0 || word[caseDiffPosition - 1] == kCurlyApostrophe ||
        entry.word[caseDiffPosition - 1] == kCurlyApostrophe)
        return 0;
    return HasSmallAfterInitial(word) ? kLookupWrongCase : 0;
}

class Lookup {
public:
    explicit Lookup(DictionaryEngine& engine) : engine(engine) {}

    int32_t CheckToken(Text token, bool splitsNumber = true) {
        StripLeading(token);
        if (token.size() <= 1) return kCorrect;
        const bool hasPeriod = StripTrailing(token);
        if (token.size() <= 1) return kCorrect;

        int32_t pending = 0;
        if (const size_t number = NumberLength(token)) {
            const Text rest = token.substr(number);
            pending = CheckNumberEnding(token.substr(0, number), rest);
            if (pending == kCorrect) return kCorrect;
            if (!IsCapital(rest[0])) {
                if (token[number - 1] != '-' && !rest.substr(1).starts_with('-'))
                    pending = kLookupDigitsInWord;
            } else if (splitsNumber) {
                if (rest.size() == 1 || CheckToken(token, false) > 0) return kCorrect;
                token = rest;
            }
        }
        if (!IsLetter(token[0]) && token.find_first_not_of(token[0]) == Text::npos) return kCorrect;
        int32_t result = CheckVariants(token, hasPeriod);
        if (result == kNotFound && DropLast(token, {&kTradeMark, 1}))
            result = CheckVariants(token, hasPeriod);
        if (result != kNotFound) return result;
        // What is wrong with a number doesn't count where a dash parts it from a word, as after "in 1990".
        const bool hasDash = token.find_first_of(kLongDashes) != Text::npos;
        return pending && !hasDash ? pending : CheckCompound(token, hasPeriod ? "." : "");
    }

private:
    int32_t CheckVariants(Text token, bool hasPeriod) {
        std::string word(token);
        word[0] = Lower(word[0]);
        if (engine.main.header.ignoreMarker) std::erase(word, kIgnoredMark);
        int32_t finding = kNotFound;
        for (; const auto entry = engine.FindEntry(word, true); word += kVariantMark) {
            finding = CheckForm(*entry, word, IsCapital(token[0]), hasPeriod);
            if (finding == 0) return kCorrect;
        }
        return finding;
    }

    // Each part is tried with and without its separator; remembering them keeps a long chain from doubling
    // the work at every link.
    int32_t CheckPart(Text part, Text period = "") {
        const std::string token = std::string(part) += period;
        if (const auto known = parts.find(token); known != parts.end()) return known->second;
        parts[token] = kNotFound;
        const int32_t result = CheckToken(token);
        return parts[token] = result;
    }

    int32_t CheckCompound(Text token, Text period) {
        const size_t length = token.size();
        if (const size_t start = token.find("...", 1); start != Text::npos && start + 5 <= length) {
            size_t end = start + 3;
            while (end + 5 <= length && token[end] == '.') ++end;
            if (length - end <= 2) return kCorrect;
            const int32_t result = CheckPart(token.substr(end), period);
            return result > 0 && start >= 2 ? CheckPart(token.substr(0, start)) : result;
        }
        for (size_t at = 1; at + 2 <= length; ++at) {
            const char separator = token[at];
            if (!IsOneOf(separator, "- \xd1_\xd0\xc9") || token[at - 1] == separator ||
                token[at + 1] == separator)
                continue;
            if (at + 2 == length) return kCorrect;
            int32_t result = CheckPart(token.substr(at + 1), period);
            if (result < 0) result = CheckPart(token.substr(at), period);
            if (result < 0 || at < 2) return result;
            result = CheckPart(token.substr(0, at));
            return result < 0 && separator == '-' ? CheckPart(token.substr(0, at + 1)) : result;
        }
        return kNotFound;
    }

    DictionaryEngine& engine;
    std::map<std::string, int32_t> parts;
};
} // namespace

std::string_view OrdinalEnding(std::string_view number) {
    if (number.empty() || !IsDigit(number.back())) return "";
    const bool isTeen = number.size() > 1 && number[number.size() - 2] == '1';
    constexpr Text kEndings[] = {"th", "st", "nd", "rd"};
    return kEndings[isTeen || number.back() > '3' ? 0 : number.back() - '0'];
}

int32_t DictionaryEngine::LookupWord(std::string_view token) {
    const int64_t scaled = int64_t(Lookup(*this).CheckToken(token)) * main.header.options.lookupScale;
    return int32_t(std::clamp<int64_t>(scaled, INT32_MIN, INT32_MAX));
}

std::optional<WordEntry> DictionaryEngine::FindEntry(std::string word, bool caches) {
    if (main.header.ignoreMarker) std::erase(word, kIgnoredMark);
    if (const WordEntry* own = userArea.SearchUserWords(word)) return *own;
    std::optional<WordEntry> entry = main.SearchMainDictionary(word);
    if (entry && caches) Cache(*entry);
    return entry;
}

void DictionaryEngine::Cache(WordEntry entry) {
    if (main.header.options.cacheStopped) return;
    if (userArea.PackedSize() > kCacheLimit) {
        userArea.PurgeUserEntries(kClassCached, kClassCached);
        main.header.options.cacheStopped = userArea.PackedSize() > kCacheLimit - kCacheRoom;
    } else {
        entry.wordClass = kClassCached;
        userArea.InsertUserEntry(entry);
    }
}
