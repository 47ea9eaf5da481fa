// Unicode and the bytes that texts keep.
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>

namespace {

// A letter that is typed in a font of signs is the one on its key.
std::string Encode(char16_t letter, const NamedFont& font) {
    const bool hasSigns = font.charSet == SYMBOL_CHARSET;
    const std::string key = hasSigns ? gdi::EncodeLetter(letter, ANSI_CHARSET) : "";
    return key.empty() ? gdi::EncodeLetter(letter, font) : key;
}

int16_t NumberOf(const NamedFont& font) {
    uint8_t name[256];
    CopyName(font.name, name, sizeof name);
    return GetFontNumber(name);
}

int16_t FindFontWithLetter(int16_t font, char16_t letter) {
    const NamedFont& shown = ShownFace(font);
    const NamedFont* const found = FontFor(letter, shown);
    return !found ? int16_t(0) : found == &shown ? font : NumberOf(*found);
}

} // namespace

const NamedFont* FontFor(char16_t letter, const NamedFont& font) {
    if (!Encode(letter, font).empty()) return &font;
    const NamedFont* found = gdi::FontWithLetter(letter, font);
    for (const char* usual : kUsualFaces)
        if (const NamedFont* face = gdi::FindNamedFont(usual); face && !found)
            found = gdi::FontWithLetter(letter, *face);
    const auto rank = [](const NamedFont& face) {
        return face.signs ? 2 : face.charSet == SHIFTJIS_CHARSET ? 1 : 0;
    };
    for (int next = 0; next <= 2; next++)
        for (const NamedFont& face : InstalledFaces())
            if (!found && rank(face) == next) found = gdi::FontWithLetter(letter, face);
    return found;
}

FontRun SetLetter(char16_t letter, int16_t font, int16_t before) {
    const NamedFont& former = ShownFace(before);
    if (former.face == ShownFace(font).face)
        if (std::string bytes = Encode(letter, former); !bytes.empty()) return {std::move(bytes), before};
    const int16_t found = FindFontWithLetter(font, letter);
    return found ? FontRun{Encode(letter, ShownFace(found)), found} : FontRun{"?", font};
}

std::vector<FontRun> SetInFonts(std::u16string_view text, int16_t font) {
    std::vector<FontRun> runs;
    for (const char16_t letter : text) {
        FontRun next = SetLetter(letter, font, runs.empty() ? font : runs.back().font);
        if (!runs.empty() && runs.back().font == next.font)
            runs.back().characters += next.characters;
        else
            runs.push_back(std::move(next));
    }
    return runs;
}

static void ForEachFontRun(const char16_t* letters, int32_t count, int16_t font,
                           void (*take)(const char*, int32_t, int16_t, void*), void* data) {
    for (const FontRun& run : SetInFonts({letters, size_t(count)}, font))
        take(run.characters.data(), int32_t(run.characters.size()), run.font, data);
}

std::u16string_view LetterWithoutFont(std::u16string_view text) {
    const auto isMissing = [](char16_t letter) { return !FontFor(letter, ShownFace(0)); };
    const size_t found = size_t(std::ranges::find_if(text, isMissing) - text.begin());
    if (found == text.size()) return {};
    const bool isFirstOfTwo = text[found] >= 0xD800 && text[found] < 0xDC00;
    return text.substr(found, isFirstOfTwo ? 2 : 1);
}

std::u16string LettersOf(std::string_view characters, int16_t font) {
    const NamedFont& shown = ShownFace(font);
    if (shown.charSet != SYMBOL_CHARSET) return ToUnicode(characters, gdi::CodePageOf(shown.charSet));
    std::u16string letters = gdi::Decode(characters, shown);
    for (size_t i = 0; i < letters.size(); i++)
        if (!letters[i]) letters[i] = uint8_t(characters[i]); // line ends and the like
    return letters;
}

int16_t FontKeepingLetters(std::string_view characters, int16_t former, int16_t wanted) {
    const NamedFont &own = ShownFace(former), &next = ShownFace(wanted);
    const auto isInAllSets = [](char character) { return uint8_t(character) < 0x80; };
    if (own.charSet == ANSI_CHARSET || own.charSet == SYMBOL_CHARSET || own.charSet == next.charSet ||
        next.charSet == SYMBOL_CHARSET || std::ranges::all_of(characters, isInAllSets))
        return wanted;
    const auto sameSet = std::ranges::find_if(gdi::NamedFonts(), [&](const NamedFont& font) {
        return font.face == next.face && font.charSet == own.charSet;
    });
    return sameSet == gdi::NamedFonts().end() ? former : NumberOf(*sameSet);
}

void BuildFontLetters(FontProcs& procs) {
    procs.GetFontCharacterSet = [](int16_t font) { return uint8_t(ShownFace(font).charSet); };
    procs.ForEachFontRun = ForEachFontRun;
}
