#include "Platform/GraphicsFilters/Support/Faces.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>
#include <cstring>

namespace filters {
namespace {
constexpr const char* kSans = "Arial";
constexpr const char* kSerif = "Times New Roman";
constexpr const char* kMono = "Courier New";

// Families with the measures of one that is always there.
constexpr std::pair<std::string_view, const char*> kTwins[] = {
    {"helvetica", kSans}, {"nimbussans", kSans},   {"nimbussanl", kSans},
    {"times", kSerif},    {"nimbusroman", kSerif}, {"nimbusromno9l", kSerif},
    {"courier", kMono},   {"nimbusmono", kMono},   {"nimbusmonl", kMono},
};

// The longer ones first, where one begins with another.
constexpr std::string_view kStyleWords[] = {"bold",  "italic", "ital", "oblique", "obli", "regular", "regu",
                                            "roman", "book",   "medi", "normal",  "ps",   "mt"};

std::string KeyOf(std::string_view name) {
    std::string key;
    for (const char c : name)
        if (std::isalnum(uint8_t(c))) key += char(std::tolower(uint8_t(c)));
    return key;
}

// Whether a font's key is that of a family, followed by words for its style.
bool IsOfFamily(std::string_view key, std::string_view family) {
    if (!key.starts_with(family)) return false;
    for (key.remove_prefix(family.size()); !key.empty();) {
        const auto word = std::ranges::find_if(kStyleWords, [&](auto each) { return key.starts_with(each); });
        if (word == std::end(kStyleWords)) return false;
        key.remove_prefix(word->size());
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
        if (font->lfCharSet != SYMBOL_CHARSET)
            reinterpret_cast<std::vector<std::string>*>(list)->emplace_back(font->lfFaceName);
        return 1;
    };
    EnumFontFamiliesExA(Display().context, &every, add, reinterpret_cast<LPARAM>(&families), 0);
    return families;
}

std::array<double, 256> WidthsOf(const Face& face) {
    constexpr int kSize = 2048;
    LOGFONTA wanted{};
    wanted.lfHeight = -kSize;
    wanted.lfWeight = face.isBold ? FW_BOLD : FW_NORMAL;
    wanted.lfItalic = face.isItalic;
    face.family.copy(wanted.lfFaceName, sizeof wanted.lfFaceName - 1);
    const Display display;
    const HFONT font = CreateFontIndirectA(&wanted);
    const auto before = SelectObject(display.context, font);
    int pixels[256]{};
    GetCharWidth32A(display.context, 0, 255, pixels);
    SelectObject(display.context, before);
    DeleteObject(font);
    std::array<double, 256> widths;
    std::ranges::transform(pixels, widths.begin(), [](int width) { return double(width) / kSize; });
    return widths;
}
} // namespace

std::string Face::FullName() const {
    return family + (isBold || isItalic ? " " : "") + (isBold ? "Bold" : "") + (isItalic ? "Italic" : "");
}

Faces::Choice Faces::Choose(std::string_view postScriptName, Looks looks) {
    if (installed.empty()) installed = InstalledFamilies();
    const std::string key = KeyOf(postScriptName);
    const auto says = [&](std::string_view word) { return key.find(word) != std::string::npos; };
    Face face{"", looks.isBold || says("bold") || key.ends_with("medi"),
              looks.isItalic || says("ital") || says("obli")};
    for (const auto& [twin, family] : kTwins)
        if (IsOfFamily(key, twin)) face.family = family;
    for (const std::string& family : installed)
        if (face.family.empty() && IsOfFamily(key, KeyOf(family))) face.family = family;
    if (!face.family.empty()) return {face, false};
    face.family = looks.isMonospaced || says("mono") ? kMono
                  : looks.hasSerifs && !says("sans") ? kSerif
                                                     : kSans;
    return {face, true};
}

double Faces::Measure(const Face& face, std::string_view characters) {
    auto known = widths.find(face);
    if (known == widths.end()) known = widths.emplace(face, WidthsOf(face)).first;
    double width = 0;
    for (const char c : characters) width += known->second[uint8_t(c)];
    return width;
}

std::string WesternCharacters(char32_t character) {
    constexpr std::pair<char32_t, const char*> kStandIns[] = {
        {U'\uFB00', "ff"},  {U'\uFB01', "fi"},   {U'\uFB02', "fl"}, {U'\uFB03', "ffi"},
        {U'\uFB04', "ffl"}, {U'\u2212', "\x96"}, {U'\u2010', "-"},  {U'\u00AD', "-"},
    };
    if (character < ' ' || character > 0xFFFF || (character >= 0x7F && character < 0xA0)) return "";
    if (character < 0x7F) return std::string(1, char(character));
    for (const auto& [unicode, text] : kStandIns)
        if (character == unicode) return text;
    const std::u16string one(1, char16_t(character));
    const std::string western = FromUnicode(one);
    return ToUnicode(western) == one ? western : "";
}

} // namespace filters
