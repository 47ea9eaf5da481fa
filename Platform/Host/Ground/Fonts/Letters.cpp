// Unicode and the bytes that texts keep.
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>

namespace {

// Of what is typed: in a font of signs that are the letters on the keys.
BYTE TypedSetOf(const NamedFont& font) {
    return font.HasKeys() ? BYTE(ANSI_CHARSET) : font.charSet;
}

std::string Encode(char16_t letter, const NamedFont& font) {
    return font.HasKeys() ? gdi::EncodeLetter(letter, ANSI_CHARSET) : gdi::EncodeLetter(letter, font);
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

std::u16string InKnownLetters(std::u16string_view text) {
    std::u16string known(text);
    std::ranges::transform(known, known.begin(), gdi::KnownLetterFor);
    return known;
}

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

static void Append(std::vector<FontRun>& runs, FontRun next) {
    if (!runs.empty() && runs.back().font == next.font)
        runs.back().characters += next.characters;
    else
        runs.push_back(std::move(next));
}

std::vector<FontRun> SetInFonts(std::u16string_view text, int16_t font) {
    std::vector<FontRun> runs;
    for (const char16_t letter : InKnownLetters(text))
        Append(runs, SetLetter(letter, font, runs.empty() ? font : runs.back().font));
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

// The number of a font of the wanted face in which the same bytes are that letter; 0 when there is none. What
// was chosen for the letter before goes on if it can.
static int16_t FontWithSameBytes(char16_t letter, std::string_view bytes, int16_t wanted, int16_t before) {
    const NamedFont& next = ShownFace(wanted);
    const auto has = [&](const NamedFont& font) { return Encode(letter, font) == bytes; };
    if (const NamedFont& last = ShownFace(before); last.face == next.face && has(last)) return before;
    if (has(next)) return wanted;
    const NamedFont* const other = gdi::FontWithLetter(letter, next);
    return other && has(*other) ? NumberOf(*other) : int16_t(0);
}

std::vector<FontRun> FontsKeepingLetters(std::string_view characters, int16_t former, int16_t wanted,
                                         bool mayBeJapanese) {
    const NamedFont &own = ShownFace(former), &next = ShownFace(wanted);
    const BYTE set = TypedSetOf(own);
    const auto isInAllSets = [](char character) { return uint8_t(character) < 0x80; };
    const auto allIn = [&](int16_t font) { return std::vector<FontRun>{{std::string(characters), font}}; };
    if (set != SYMBOL_CHARSET) {
        if ((mayBeJapanese && set == ANSI_CHARSET) || set == TypedSetOf(next) ||
            std::ranges::all_of(characters, isInAllSets))
            return allIn(wanted);
        const auto sameSet = std::ranges::find_if(gdi::NamedFonts(), [&](const NamedFont& font) {
            return font.face == next.face && TypedSetOf(font) == set;
        });
        if (sameSet != gdi::NamedFonts().end()) return allIn(NumberOf(*sameSet));
    }
    std::vector<FontRun> runs;
    while (!characters.empty()) {
        const size_t size = gdi::IsLeadByte(characters[0], set) && characters.size() > 1 ? 2 : 1;
        const std::string bytes(characters.substr(0, size));
        characters.remove_prefix(size);
        const int16_t before = runs.empty() ? wanted : runs.back().font;
        const std::u16string letter = own.HasKeys() ? gdi::Decode(bytes, set) : gdi::Decode(bytes, own);
        const bool isControl = uint8_t(bytes[0]) < ' '; // the end of a line and the like
        const int16_t font =
            isControl || letter.empty() ? before : FontWithSameBytes(letter[0], bytes, wanted, before);
        Append(runs, {bytes, font ? font : former});
    }
    return runs;
}

void BuildFontLetters(FontProcs& procs) {
    procs.GetFontCharacterSet = [](int16_t font) { return uint8_t(ShownFace(font).charSet); };
    procs.ForEachFontRun = ForEachFontRun;
}
