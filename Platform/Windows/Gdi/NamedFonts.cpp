#include "Platform/Windows/Gdi/NamedFonts.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/FontFiles.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <strings.h>

namespace gdi {
namespace {

// What follows a face's name for one of its sets. Those are left out whose letters run from right to left, or
// for which nobody tells the first of two bytes.
constexpr struct {
    BYTE charSet;
    const char* suffix;
} kSets[] = {{ANSI_CHARSET, " (Western)"},
             {EASTEUROPE_CHARSET, " CE"},
             {RUSSIAN_CHARSET, " CYR"},
             {GREEK_CHARSET, " Greek"},
             {TURKISH_CHARSET, " TUR"},
             {BALTIC_CHARSET, " Baltic"},
             {VIETNAMESE_LETTERS_CHARSET, " VIET"},
             {FURTHER_LETTERS_CHARSET, " Further"},
             {VIETNAMESE_CHARSET, " (Vietnamese)"},
             {VIETNAMESE_KEYS_CHARSET, " (Vietnamese keys)"},
             {THAI_CHARSET, " (Thai)"},
             {SYMBOL_CHARSET, " Signs"}};

struct LessByName {
    bool operator()(const std::string& a, const std::string& b) const {
        return strcasecmp(a.c_str(), b.c_str()) < 0;
    }
};

struct InstalledFace {
    std::vector<BYTE> charSets;
    bool isTrueType;
    const Signs* signs = nullptr;
};
using InstalledFaces = std::map<std::string, InstalledFace, LessByName>;

int AddSet(const LOGFONTA* font, const TEXTMETRICA*, DWORD type, LPARAM data) {
    InstalledFace& face = (*reinterpret_cast<InstalledFaces*>(data))[font->lfFaceName];
    face.charSets.push_back(font->lfCharSet);
    face.isTrueType = type == TRUETYPE_FONTTYPE;
    if (font->lfCharSet == SYMBOL_CHARSET)
        face.signs = SignsOf(OpenFont(FindStyle(FindFace(*font).family, FW_NORMAL, false)));
    return 1;
}

std::vector<NamedFont> ReadNamedFonts() {
    InstalledFaces faces;
    const HDC display = CreateDCA("DISPLAY", nullptr, nullptr, nullptr);
    LOGFONTA every{};
    every.lfCharSet = DEFAULT_CHARSET;
    EnumFontFamiliesExA(display, &every, AddSet, reinterpret_cast<LPARAM>(&faces), 0);
    DeleteDC(display);

    std::vector<NamedFont> fonts;
    for (const auto& [name, face] : faces) {
        const auto has = [&sets = face.charSets](BYTE set) { return std::ranges::count(sets, set) > 0; };
        // The Japanese one has roman letters too.
        const BYTE plain = has(SHIFTJIS_CHARSET) ? BYTE(SHIFTJIS_CHARSET) : face.charSets.front();
        fonts.push_back({name, name, plain, face.isTrueType, face.signs});
        for (const auto& [set, suffix] : kSets)
            if (has(set) && (set != plain || set == SYMBOL_CHARSET) && !faces.count(name + suffix))
                fonts.push_back({name + suffix, name, set, face.isTrueType, face.signs});
    }
    std::ranges::sort(fonts, LessByName(), &NamedFont::name);
    return fonts;
}

// What a name ends with for its set; empty for the face's own.
std::string_view SetIn(std::string_view name) {
    for (const auto& [set, suffix] : kSets)
        if (name.ends_with(suffix)) return suffix;
    return {};
}

} // namespace

const std::vector<NamedFont>& NamedFonts() {
    static const std::vector<NamedFont> fonts = ReadNamedFonts();
    return fonts;
}

const NamedFont* FindNamedFont(const std::string& name) {
    const auto found = std::ranges::lower_bound(NamedFonts(), name, LessByName(), &NamedFont::name);
    return found != NamedFonts().end() && !LessByName()(name, found->name) ? &*found : nullptr;
}

std::string FaceOfName(const std::string& name) {
    if (const NamedFont* const font = FindNamedFont(name)) return font->face;
    return name.substr(0, name.size() - SetIn(name).size());
}

const NamedFont& InSetOf(const std::string& name, const NamedFont& font) {
    const std::string set(SetIn(name));
    const NamedFont* const inSet = set.empty() ? nullptr : FindNamedFont(font.face + set);
    return inSet ? *inSet : font;
}

bool NamedFont::HasKeys() const {
    return charSet == SYMBOL_CHARSET && IsPlain();
}

std::u16string Decode(std::string_view text, const NamedFont& font) {
    if (!font.signs) return Decode(text, font.charSet);
    std::u16string letters;
    for (const char code : text) letters += font.signs->letters[uint8_t(code)];
    return letters;
}

std::string EncodeLetter(char16_t letter, const NamedFont& font) {
    if (!font.signs) return EncodeLetter(letter, font.charSet);
    const size_t code = letter ? font.signs->letters.find(letter) : std::string::npos;
    return code == std::string::npos ? "" : std::string(1, char(code));
}

bool IsKnownLetter(char16_t letter) {
    const auto isIn = [letter](BYTE charSet) { return !EncodeLetter(letter, charSet).empty(); };
    return isIn(SHIFTJIS_CHARSET) ||
           std::ranges::any_of(kSets, [&](const auto& set) { return isIn(set.charSet); });
}

const NamedFont* FontWithLetter(char16_t letter, const NamedFont& font) {
    const auto has = [&](const NamedFont& one) {
        return !one.HasKeys() && !EncodeLetter(letter, one).empty();
    };
    if (has(font)) return &font;
    if (const NamedFont* const plain = FindNamedFont(font.face); plain && has(*plain)) return plain;
    for (const auto& [set, suffix] : kSets)
        if (const NamedFont* const other = FindNamedFont(font.face + suffix);
            other && other->face == font.face && has(*other))
            return other;
    return nullptr;
}

} // namespace gdi
