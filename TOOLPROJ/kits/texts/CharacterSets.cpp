#include "TOOLPROJ/kits/texts/CharacterSets.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/kits/dictionary/TextLetters.h"

#include <algorithm>
#include <functional>

namespace {
// Among those that character sets have in one byte. Vietnamese letters have some of their accents behind
// them.
bool IsUnicodeLetter(char16_t c) {
    const bool isAccent = c >= 0x300 && c < 0x370;
    const bool isSign = c == 0xD7 || c == 0xF7 || c == 0x387;
    const bool isMarkAlone = c >= 0x2B0 && c < 0x386 && !isAccent,
               isHalfWidthKana = c >= 0xFF66 && c < 0xFFA0;
    return (c >= 0xC0 && c < 0x2000 && !isSign && !isMarkAlone) || isHalfWidthKana;
}

bool IsInAllSets(char character, uint8_t characterSet) {
    return characterSet == ANSI_CHARSET || (uint8_t(character) < 0x80 && characterSet != SYMBOL_CHARSET);
}
} // namespace

CharacterSets::CharacterSets(ObjectRef object) {
    if (!IsTextObject(object)) {
        path = PathTextOf(object);
        return;
    }
    const TextObjectInfo info = InfoOfText(object);
    if (!info.runs) return;
    // A text has few styles, and a run for each word that is marked as misspelled.
    std::vector<uint8_t> sets;
    for (int16_t i = 0; i < info.runs->styleCount; ++i)
        sets.push_back(host->GetFontCharacterSet(info.styles[i].font));
    const bool isOne = std::ranges::adjacent_find(sets, std::not_equal_to()) == sets.end();
    for (int16_t i = 0; i < (isOne ? std::min<int16_t>(info.runs->runCount, 1) : info.runs->runCount); ++i)
        runs.push_back({info.runs->runs[i].start, sets[size_t(info.runs->runs[i].style)]});
}

uint8_t CharacterSets::At(int32_t position) const {
    if (!runs.empty())
        return std::ranges::upper_bound(runs.begin() + 1, runs.end(), position, {}, &Run::start)[-1].set;
    if (!path || position >= path->numOfCharacters) return ANSI_CHARSET;
    const int16_t style = GetCurveCharacter(path, position)->styleIndex;
    return style < 0 || style >= path->charArrayOffset
               ? uint8_t(ANSI_CHARSET)
               : host->GetFontCharacterSet(path->Styles()[style].style.font);
}

bool IsLetterIn(uint8_t characterSet, char character) {
    if (IsInAllSets(character, characterSet)) return IsTextLetter(character);
    return IsUnicodeLetter(gdi::DecodeCode(uint8_t(character), characterSet));
}

bool IsForeignLetterIn(uint8_t characterSet, char character) {
    // A double-byte system has English words in letters of double width.
    const bool isPair = gdi::IsLeadByte(character, characterSet) && !hostGlobals->doubleByteSystem;
    return !IsInAllSets(character, characterSet) && (isPair || IsLetterIn(characterSet, character));
}

std::string TextForDialog(std::string_view text, int32_t start, int32_t end, const CharacterSets& sets) {
    std::u16string shown;
    for (auto at = size_t(start); at < size_t(end); ++at) {
        const uint8_t set = sets.At(int32_t(at));
        const bool isPair = gdi::IsLeadByte(text[at], set) && at + 1 < text.size();
        shown += gdi::Decode(text.substr(at, isPair ? 2 : 1), set);
        at += isPair;
    }
    return ToUTF8(shown);
}
