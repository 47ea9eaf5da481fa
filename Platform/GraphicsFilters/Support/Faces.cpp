#include "Platform/GraphicsFilters/Support/Faces.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"

#include <algorithm>
#include <cstring>

namespace filters {
namespace {
constexpr const char* kSans = "Arial";
constexpr const char* kSerif = "Times New Roman";
constexpr const char* kMono = "Courier New";

// Families with the letters and measures of another one, as far as that is installed.
constexpr std::pair<std::string_view, const char*> kTwins[] = {
    {"arial", kSans},
    {"helvetica", kSans},
    {"nimbussans", kSans},
    {"nimbussanl", kSans},
    {"times", kSerif},
    {"timesnewroman", kSerif},
    {"nimbusroman", kSerif},
    {"nimbusromno9l", kSerif},
    {"symbol", kSerif},
    {"courier", kMono},
    {"couriernew", kMono},
    {"nimbusmono", kMono},
    {"nimbusmonl", kMono},
    {"helveticanarrow", "Nimbus Sans Narrow"},
    {"nimbussanlregucond", "Nimbus Sans Narrow"},
    {"nimbussanlboldcond", "Nimbus Sans Narrow"},
    {"palatino", "P052"},
    {"urwpalladiol", "P052"},
    {"bookman", "URW Bookman"},
    {"urwbookmanl", "URW Bookman"},
    {"avantgarde", "URW Gothic"},
    {"urwgothicl", "URW Gothic"},
    {"newcenturyschlbk", "C059"},
    {"centuryschl", "C059"},
    {"zapfchancery", "Z003"},
    {"urwchanceryl", "Z003"},
};

// The longer ones first, where one begins with another.
constexpr std::string_view kStyleWords[] = {"bold",  "italic", "ital",   "oblique", "obli", "regular",
                                            "regu",  "roman",  "book",   "medium",  "medi", "demi",
                                            "light", "ligh",   "normal", "ps",      "mt"};

std::string KeyOf(std::string_view name) {
    std::string key;
    for (const char c : name)
        if (std::isalnum(uint8_t(c))) key += char(std::tolower(uint8_t(c)));
    return key;
}

// Whether a font's key is that of a family, followed by words for its style. Long names are cut in files, and
// so may the last word be.
bool IsOfFamily(std::string_view key, std::string_view family) {
    constexpr size_t kLeastPiece = 3;
    if (!key.starts_with(family)) return false;
    for (key.remove_prefix(family.size()); !key.empty();) {
        const auto word = std::ranges::find_if(kStyleWords, [&](std::string_view each) {
            return key.starts_with(each) || (key.size() >= kLeastPiece && each.starts_with(key));
        });
        if (word == std::end(kStyleWords)) return false;
        key.remove_prefix(std::min(word->size(), key.size()));
    }
    return true;
}

class Display {
public:
    Display() = default;
    Display(const Display&) = delete;
    ~Display() { DeleteDC(context); }

    const HDC context = CreateDCA("DISPLAY", nullptr, nullptr, nullptr);
};

std::vector<std::string> InstalledFamilies() {
    std::vector<std::string> families;
    LOGFONTA every{};
    every.lfCharSet = DEFAULT_CHARSET;
    const auto add = [](const LOGFONTA* font, const TEXTMETRICA*, DWORD, LPARAM list) {
        if (font->lfFaceName != std::string_view("Symbol")) // which is another one
            reinterpret_cast<std::vector<std::string>*>(list)->emplace_back(font->lfFaceName);
        return 1;
    };
    EnumFontFamiliesExA(Display().context, &every, add, reinterpret_cast<LPARAM>(&families), 0);
    return families;
}
} // namespace

bool IsSymbolFont(std::string_view name) {
    return IsOfFamily(KeyOf(name), "symbol");
}

bool IsZapfDingbats(std::string_view name) {
    return KeyOf(name).ends_with("zapfdingbats");
}

bool IsDingbatsFont(std::string_view name) {
    constexpr std::string_view kWords[] = {"dingbat", "wingding", "webding", "d050000l"};
    const std::string key = KeyOf(name);
    return std::ranges::any_of(kWords, [&](auto word) { return key.find(word) != std::string::npos; });
}

const std::vector<std::string>& Faces::Installed() {
    if (installed.empty()) installed = InstalledFamilies();
    return installed;
}

Face Faces::LikenessOf(std::string_view postScriptName, Looks looks) {
    const std::string key = KeyOf(postScriptName);
    const auto says = [&](auto... words) { return ((key.find(words) != std::string::npos) || ...); };
    const auto endsWith = [&](auto... pieces) { return (key.ends_with(pieces) || ...); };
    const bool isMonospaced = looks.isMonospaced || (says("mono") && !says("monotype"));
    return {isMonospaced                                          ? kMono
            : says("times") || (looks.hasSerifs && !says("sans")) ? kSerif
                                                                  : kSans,
            looks.isBold || says("bold", "demi", "mediital") || endsWith("medi"),
            looks.isItalic || says("ital", "obli") || endsWith("ita", "obl")};
}

Faces::Choice Faces::Choose(std::string_view postScriptName, Looks looks) {
    const std::string key = KeyOf(postScriptName);
    Face face = LikenessOf(postScriptName, looks);
    for (const auto& [family, twin] : kTwins)
        if (IsOfFamily(key, family) && std::ranges::find(Installed(), twin) != Installed().end()) {
            face.family = twin;
            return {face, false, false};
        }
    std::string own;
    for (const std::string& family : Installed()) // "DejaVu Sans Light" is no style of "DejaVu Sans"
        if (family.size() > own.size() && IsOfFamily(key, KeyOf(family))) own = family;
    if (own.empty()) return {face, true, false};
    face.family = own;
    return {face, false, true};
}

const Face& Faces::FaceWith(char16_t character, const Face& face) {
    if (LettersOf(face).Has(character)) return face;
    const auto known = substitutes.find(character);
    if (known != substitutes.end()) return known->second;
    const auto other = std::ranges::find_if(
        Installed(), [&](const std::string& family) { return LettersOf({family}).Has(character); });
    return substitutes[character] = other == installed.end() ? face : Face{*other};
}

const gdi::NamedFont* Faces::FontFor(char16_t character, const Face& face) {
    const gdi::NamedFont* const font = gdi::FindNamedFont(face.family);
    if (!font || character < 0x80) return font;
    return LettersOf(face).Has(character) ? gdi::FontWithLetter(character, *font) : nullptr;
}

double Faces::Measure(const Face& face, std::u16string_view characters) {
    Letters& own = LettersOf(face);
    double width = 0;
    for (const char16_t character : characters) width += own.WidthOf(character);
    return width;
}

std::u16string PlainCharacters(char32_t character) {
    constexpr std::pair<char32_t, const char16_t*> kStandIns[] = {
        {U'\uFB00', u"ff"},     {U'\uFB01', u"fi"},     {U'\uFB02', u"fl"}, {U'\uFB03', u"ffi"},
        {U'\uFB04', u"ffl"},    {U'\u2212', u"\u2013"}, {U'\u2010', u"-"},  {U'\u00AD', u"-"},
        {U'\u2206', u"\u0394"}, {U'\u2126', u"\u03A9"}, // the signs that symbol fonts have for Delta and
                                                        // Omega
    };
    if (character < ' ' || character > 0xFFFF || (character >= 0x7F && character < 0xA0)) return u"";
    for (const auto& [unicode, text] : kStandIns)
        if (character == unicode) return text;
    if (character >= U'\u2000' && character <= U'\u200A') return u" "; // of several widths
    return {gdi::KnownLetterFor(char16_t(character))};
}

} // namespace filters
