// Spellings for a misspelled word. The cheap passes come first; each stops at its first good candidate.
#include "TOOLPROJ/kits/dictionary/Engine.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"
#include "TOOLPROJ/kits/dictionary/Slips.h"

#include <algorithm>

namespace {
constexpr size_t kLongestMisspelling = 60, kNearWords = 4;

enum Added { kNothing, kNumberForms, kCapitalAfterNumber, kDictionaryForm, kCandidate };

// A character that both sides have at a joint stands there once.
std::string Joined(std::string first, std::string_view second) {
    if (!first.empty() && second.starts_with(first.back())) second.remove_prefix(1);
    return first += second;
}

std::string WithPunctuationOf(std::string_view token, const BareWord& bare, const std::string& form) {
    return Joined(Joined(std::string(token.substr(0, bare.leading)), form),
                  token.substr(token.size() - bare.trailing));
}

class Suggester {
public:
    Suggester(DictionaryEngine& engine, std::string_view misspelled)
        : engine(engine), word(misspelled), length(word.size()),
          allCapitals(length > 1 && StripPunctuation(word).word.size() == length &&
                      !HasSmallAfterInitial(word)) {}

    void Run() {
        const Added own = TryCandidate(word);
        if (own == kNumberForms || own == kCandidate) return;
        int count = own != kNothing;
        count += 2 * TrySubstitutions();
        if (!word.ends_with('-') && TryCandidate(word + kTradeMark)) return;
        count += 2 * TryTranspositions();
        count += 2 * TryDeletions();
        count += 2 * TryDoubling();
        count += TrySplits();
        if (count < 2 && TryKeyboardSlips()) return;
        if (count == 0 && !TryInsertions()) AddNearestWords();
    }

    std::vector<std::string> list;

private:
    Added TryCandidate(std::string candidate) {
        if (allCapitals) candidate = Raised(candidate);
        switch (const int32_t result = engine.LookupWord(candidate)) {
        case kLookupDigitsInWord:
            return AddNumberAndWord(candidate);
        case kLookupBadNumberLetter:
            return AddUnits(candidate);
        case kLookupBadOrdinal:
            return AddOrdinals(candidate);
        case kLookupNeedsCapital:
        case kLookupWrongCase:
        case kLookupNeedsPeriod:
            return AddDictionaryForm(candidate);
        default:
            if (result <= 0) return kNothing;
            list.push_back(candidate);
            return kCandidate;
        }
    }

    Added AddNumberAndWord(const std::string& token) {
        const auto digits = size_t(std::ranges::find_if_not(token, IsDigit) - token.begin());
        if (digits == token.size()) return kNothing;
        std::string raised = token;
        raised[digits] = Raise(raised[digits]);
        const bool isCorrect = engine.LookupWord(raised) > 0;
        if (isCorrect) list.push_back(raised);
        const size_t letters = token.size() - digits;
        const Added forms = letters == 1 ? AddUnits(token) : letters == 2 ? AddOrdinals(token) : kNothing;
        return forms == kNothing && isCorrect ? kCapitalAfterNumber : forms;
    }

    Added AddUnits(std::string token) {
        for (const char unit : {IsCapital(token.back()) ? 'K' : 'k', 's', '\'', '"'}) {
            token.back() = unit;
            list.push_back(token);
        }
        return kNumberForms;
    }

    Added AddOrdinals(const std::string& token) {
        const size_t before = list.size();
        const std::string number = token.substr(0, token.size() - 2), ending(OrdinalEnding(number));
        if (number.size() == 2) list.insert(list.end(), {number + "AM", number + "PM"});
        if (!ending.empty()) list.push_back(number + (allCapitals ? Raised(ending) : ending));
        if (number == "2" || number == "4") list.push_back(number + "WD");
        return list.size() > before ? kNumberForms : kNothing;
    }

    std::string FormOf(WordEntry entry, const BareWord& given) const {
        entry.capitalFlag |= given.capitalFlag;
        return allCapitals ? Raised(entry.Written()) : entry.Written();
    }

    Added AddDictionaryForm(const std::string& token) {
        const BareWord bare = StripPunctuation(token);
        const std::optional<WordEntry> entry = engine.FindEntry(bare.word, false);
        if (!entry) return kNothing;
        list.push_back(FormOf(*entry, bare));
        if (bare.leading || bare.trailing) {
            const std::string rebuilt = WithPunctuationOf(token, bare, list.back());
            if (engine.LookupWord(rebuilt) > 0) list.push_back(rebuilt);
        }
        return kDictionaryForm;
    }

    bool TryReplaced(size_t at, size_t count, std::string_view replacement) {
        return TryCandidate(word.substr(0, at).append(replacement).append(word, at + count));
    }

    // The next rule from `rule` on that applies at a position; null when there is none.
    const Substitution* ApplySubstitution(size_t at, size_t& rule) const {
        const std::string_view rest = std::string_view(word).substr(at);
        while (rule < Substitutions().size()) {
            const Substitution& next = Substitutions()[rule++];
            if (rest.size() < next.pattern.size()) continue;
            const int order = CompareCollated(engine.main.header, rest, next.pattern);
            if (order <= 0) return order == 0 ? &next : nullptr;
        }
        return nullptr;
    }

    int TrySubstitutions() {
        int accepted = 0;
        for (size_t at = 0; at < length; ++at)
            for (size_t rule = 0; const Substitution* applied = ApplySubstitution(at, rule);) {
                if (!TryReplaced(at, applied->pattern.size(), applied->replacement)) continue;
                ++accepted;
                if (!IsOneOf(word[at], ".!?")) return accepted;
            }
        return accepted;
    }

    bool TryTranspositions() {
        for (size_t at = length - 1; at-- > 0;) {
            const char first = word[at], second = word[at + 1];
            if (FollowerRank(first, second) >= FollowerRank(second, first) &&
                TryReplaced(at, 2, std::string{second, first}))
                return true;
        }
        return false;
    }

    bool IsAtEdge(size_t at) const { return at == 0 || at + 1 == length; }

    bool TryDeletions() {
        const auto isLikely = [&](char before, char dropped, char after) {
            return FollowerRank(before, after) <=
                   std::max(FollowerRank(before, dropped), FollowerRank(dropped, after));
        };
        for (size_t at = length; at-- > 0;)
            if ((IsAtEdge(at) || isLikely(word[at - 1], word[at], word[at + 1])) && TryReplaced(at, 1, ""))
                return true;
        return false;
    }

    bool TryDoubling() {
        for (size_t at = length; at-- > 0;)
            if ((at + 1 == length || word[at] != word[at + 1]) && TryReplaced(at, 0, {&word[at], 1}))
                return true;
        return false;
    }

    bool TrySplits() {
        for (size_t at = length - 1; at-- > 2;)
            if (IsLetter(word[at]) && IsLetter(word[at - 1]) && TryReplaced(at, 0, " ")) return true;
        return false;
    }

    bool TryKeyboardSlips() {
        const auto isLikely = [&](char before, char typed, char meant, char after) {
            return FollowerRank(before, meant) <= FollowerRank(before, typed) + 1 ||
                   FollowerRank(meant, after) <= FollowerRank(typed, after) + 1;
        };
        for (size_t at = length; at-- > 0;)
            for (const char meant : KeyboardNeighbours(word[at]))
                if ((IsAtEdge(at) || isLikely(word[at - 1], word[at], meant, word[at + 1])) &&
                    TryReplaced(at, 1, {&meant, 1}))
                    return true;
        return false;
    }

    bool TryInsertions() {
        const auto isLikely = [&](char before, char inserted, char after) {
            return std::min(FollowerRank(before, inserted), FollowerRank(inserted, after)) <=
                   FollowerRank(before, after);
        };
        for (size_t at = length; at > 0; --at)
            for (const char letter : LikelyFollowers(word[at - 1]))
                if ((at == length || isLikely(word[at - 1], letter, word[at])) &&
                    TryReplaced(at, 0, {&letter, 1}))
                    return true;
        for (char letter = 'a'; letter <= 'z'; ++letter)
            if (TryReplaced(0, 1, std::string{IsCapital(word[0]) ? Raise(letter) : letter, Lower(word[0])}))
                return true;
        return false;
    }

    void AddNearestWords() {
        const BareWord bare = StripPunctuation(word);
        for (const WordEntry& entry : engine.main.WordsNear(bare.word, kNearWords)) {
            const std::string form = FormOf(entry, bare);
            if (!(bare.leading || bare.trailing) || !TryCandidate(WithPunctuationOf(word, bare, form)))
                list.push_back(form);
        }
    }

    DictionaryEngine& engine;
    const std::string word;
    const size_t length;
    const bool allCapitals;
};
} // namespace

std::vector<std::string> DictionaryEngine::SuggestSpellings(std::string_view word) {
    word = word.substr(0, word.find(' '));
    if (word.empty() || word.size() > kLongestMisspelling) return {};
    Suggester suggester(*this, word);
    suggester.Run();
    return std::move(suggester.list);
}
