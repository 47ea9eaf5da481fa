#include "TOOLPROJ/Find/Texts/Search.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "TOOLPROJ/Find/TextIds.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/texts/CharacterSets.h"

#include <algorithm>

namespace {
// A text on a path counts its characters, of which Japanese ones have two bytes.
struct TextOnPath {
    explicit TextOnPath(const CurveTextData* record) {
        for (int32_t i = 0; record && i < record->numOfCharacters; ++i) {
            const CurveCharacter& character = *GetCurveCharacter(record, i);
            bytes += char(character.txt);
            if (character.count == 2) bytes += char(character.trailByte);
            characters.resize(bytes.size(), i);
        }
        characters.push_back(record ? record->numOfCharacters : 0);
    }
    int32_t ByteOf(int32_t character) const {
        return int32_t(std::ranges::lower_bound(characters, character) - characters.begin());
    }
    int32_t CharacterAt(int32_t byte) const { return characters[size_t(byte)]; }

    std::string bytes;
    std::vector<int32_t> characters; // that each byte belongs to; the last one stands for the end
};

// The first character of a match decides.
bool MatchAttributesAt(const TextObjectInfo& text, int32_t position, const TextFindSettings& settings) {
    return text.runs && RunHasAttributes(StyleAt(text, position), settings);
}

// The second bytes of Japanese letters may look like capitals of each other.
bool HasSamePairs(std::string_view found, std::string_view pattern, uint8_t set) {
    for (size_t at = 0; at + 1 < pattern.size(); ++at) {
        if (!gdi::IsLeadByte(pattern[at], set)) continue;
        ++at;
        if (found[at] != pattern[at]) return false;
    }
    return true;
}

// What is searched for, as the bytes of a character set.
struct Form {
    std::string bytes;
    uint8_t set;
};

// The same letters have other bytes in other character sets. Russian and Greek ones are in the Japanese set,
// too, with two bytes each.
std::vector<Form> FormsOf(const std::string& pattern, uint8_t typedSet) {
    std::vector<Form> forms{{pattern, typedSet}};
    if (IsInAllSets(pattern)) return forms;
    const std::u16string letters = gdi::Decode(pattern, typedSet);
    for (const uint8_t set : std::initializer_list<uint8_t>{
             ANSI_CHARSET, EASTEUROPE_CHARSET, RUSSIAN_CHARSET, GREEK_CHARSET, TURKISH_CHARSET,
             BALTIC_CHARSET, gdi::VIETNAMESE_LETTERS_CHARSET, SHIFTJIS_CHARSET}) {
        std::string bytes;
        const bool isWhole = std::ranges::all_of(letters, [&](char16_t letter) {
            const std::string encoded = gdi::EncodeLetter(letter, set);
            bytes += encoded;
            return !encoded.empty();
        });
        if (isWhole && !std::ranges::count(forms, bytes, &Form::bytes)) forms.push_back({bytes, set});
    }
    return forms;
}
} // namespace

bool IsPathTextActive() {
    QueryTextEditorParams query{kToolCodePathtext, 0};
    host->SendToolEvent(kMsgQueryTextEditor, &query);
    return query.isActive;
}

void TextSearch::ResetSearch() {
    *this = {};
    matchShown = EditedText();
    if (matchShown) {
        candidates = {EditedObject()};
        return;
    }
    if (host->CountMembers(kSelection) > 0) {
        CollectTexts(kSelection, false, candidates);
        std::erase_if(candidates,
                      [](ObjectRef object) { return IsTextObject(object) && CharactersIn(object).empty(); });
        host->DeselectAll();
    }
    // Who has just placed a picture, or drawn a frame, doesn't mean to search that.
    if (candidates.empty()) candidates = CollectDocumentTexts(false);
}

ObjectRef TextSearch::CurrentCandidate() const {
    return candidateIndex < candidates.size() ? candidates[candidateIndex] : kNoObject;
}

void TextSearch::LeaveFoundText(bool pathText) {
    matchShown = false;
    if (pathText) {
        host->SendToolEvent(kMsgTrackerEnd, nullptr);
        host->DeselectAll();
    } else if (EditedText()) {
        const ReplacedValue other(hostGlobals->redrawingOtherText, 1);
        host->RelayoutText(EditedText());
        host->DrawActiveText();
        host->LeaveTextEditing();
    }
}

std::optional<Range> TextSearch::SearchObjectText(ObjectRef object, const std::string& pattern) const {
    const TextFindSettings& settings = GetTextFindSettings();
    const bool isOnPath = IsToolTextObject(object),
               testsAttributes = !isOnPath && settings.HasFindAttributes();
    if (!isOnPath && !IsTextObject(object)) return {};
    const TextOnPath onPath(isOnPath ? PathTextOf(object) : nullptr);
    const std::string_view text = isOnPath ? onPath.bytes : CharactersIn(object);
    // Read when it is needed, and once, since the next reading takes this one's place.
    std::optional<TextObjectInfo> read;
    const auto info = [&]() -> const TextObjectInfo& {
        if (!read) read = InfoOfText(object);
        return *read;
    };
    std::optional<CharacterSets> setsOnPath;
    const auto setAt = [&](size_t at) {
        if (isOnPath && !setsOnPath) setsOnPath.emplace(object);
        if (isOnPath) return setsOnPath->At(onPath.CharacterAt(int32_t(at)));
        return info().runs ? host->GetFontCharacterSet(StyleAt(info(), int32_t(at)).font)
                           : uint8_t(ANSI_CHARSET);
    };
    const auto isLetter = [&](size_t at) {
        return IsInAllSets(text.substr(at, 1)) ? IsLetter(text[at]) : IsLetterIn(setAt(at), text[at]);
    };
    // Bytes of Japanese letters may look like roman ones. Of lead bytes in a row each second one isn't any.
    const auto isWithinLetter = [&](int32_t position) {
        if (isOnPath) return position > 0 && onPath.CharacterAt(position) == onPath.CharacterAt(position - 1);
        bool isWithin = false;
        for (auto at = size_t(position); at > 0 && !IsInAllSets(text.substr(at - 1, 1)); --at) {
            if (!gdi::IsLeadByte(text[at - 1], setAt(at - 1))) break;
            isWithin = !isWithin;
        }
        return isWithin;
    };
    // Bytes stand for other letters where the font has another character set.
    const auto hasSameLetters = [&](size_t start, const Form& form) {
        for (size_t i = 0; i < form.bytes.size(); ++i) {
            if (IsInAllSets(text.substr(start + i, 1))) continue;
            const uint8_t set = setAt(start + i);
            if (set != form.set && gdi::Decode(text.substr(start + i, 1), set) !=
                                       gdi::Decode(std::string_view(form.bytes).substr(i, 1), form.set))
                return false;
        }
        return true;
    };
    const int32_t first = isOnPath ? onPath.ByteOf(textPos) : textPos;
    std::optional<Range> match;
    const auto search = [&](const Form& form) -> std::optional<Range> {
        const auto length = int32_t(form.bytes.size());
        // Only what lies before the match of another form matters, with the letter behind it.
        const std::string_view searched = match ? text.substr(0, size_t(match->start + length) + 1) : text;
        for (int32_t at = first; (at = MatchInText(searched, at, form.bytes, settings, isLetter)) >= 0;) {
            if (isWithinLetter(at) || isWithinLetter(at + length) ||
                !HasSamePairs(text.substr(size_t(at)), form.bytes, form.set)) {
                ++at;
                continue;
            }
            if ((!testsAttributes || MatchAttributesAt(info(), at, settings)) &&
                hasSameLetters(size_t(at), form))
                return Range{at, at + length};
            at += length;
        }
        return {};
    };
    for (const Form& form : FormsOf(pattern, settings.findSet))
        if (const auto next = search(form); next && (!match || next->start < match->start)) match = next;
    if (match && isOnPath) return Range{onPath.CharacterAt(match->start), onPath.CharacterAt(match->end)};
    return match;
}

std::optional<Range> TextSearch::NextAttributeRun(ObjectRef object) const {
    return IsTextObject(object) ? FindRunInObject(InfoOfText(object), textPos, GetTextFindSettings())
                                : std::nullopt;
}

std::optional<Range> TextSearch::SearchText(const std::string& pattern) {
    for (; candidateIndex < candidates.size(); ++candidateIndex, textPos = -1) {
        const ObjectRef object = CurrentCandidate();
        if (!Pages().GetObjectLayer(object)) continue; // deleted meanwhile
        if (const auto match =
                pattern.empty() ? NextAttributeRun(object) : SearchObjectText(object, pattern)) {
            textPos = match->end;
            return match;
        }
        LeaveFoundText(IsToolTextObject(object));
    }
    GetPaletteState().restartSearch = 1;
    Inform(kTextSearchComplete);
    return {};
}
