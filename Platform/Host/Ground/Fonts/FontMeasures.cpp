#include "Core/API/TextRecords.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

namespace {

constexpr int kMeasuredEm = 2048;
constexpr UINT kFirstPair = 0x8000;

HFONT MakeFont(const NamedFont& shown, uint8_t face, int height) {
    LOGFONTA font{};
    font.lfHeight = -height;
    font.lfWeight = face & kFaceBold ? FW_BOLD : FW_NORMAL;
    font.lfItalic = (face & kFaceItalic) != 0;
    font.lfUnderline = (face & kFaceUnderline) != 0;
    font.lfStrikeOut = (face & kFaceStrikeout) != 0;
    font.lfCharSet = shown.charSet;
    font.lfQuality = ANTIALIASED_QUALITY;
    shown.face.copy(font.lfFaceName, LF_FACESIZE - 1);
    return CreateFontIndirectA(&font);
}

// Above the base line, in units of the context; 0 when the font has no outlines.
int HeightOfCapitals(HDC context) {
    BeginPath(context);
    TextOutA(context, 0, 0, "H", 1);
    EndPath(context);
    const int count = GetPath(context, nullptr, nullptr, 0);
    if (count < 1) return 0;
    std::vector<POINT> points(static_cast<size_t>(count));
    std::vector<BYTE> types(points.size());
    GetPath(context, points.data(), types.data(), count);
    const auto [top, bottom] = std::minmax_element(points.begin(), points.end(),
                                                   [](const POINT& a, const POINT& b) { return a.y < b.y; });
    return int(bottom->y - top->y);
}

// A form of the letter behind a character, as far as the set has it in one byte.
char InForm(char16_t letter, char character, const NamedFont& font) {
    const std::string bytes = gdi::EncodeLetter(letter, font);
    return bytes.size() == 1 ? bytes[0] : character;
}

FontMeasures Measure(const NamedFont& shown, uint8_t face) {
    const HDC context = CreateCompatibleDC(nullptr);
    const HFONT font = MakeFont(shown, face, kMeasuredEm);
    const HGDIOBJ former = SelectObject(context, font);
    TEXTMETRICA metrics{};
    GetTextMetricsA(context, &metrics);
    int widths[256] = {};
    GetCharWidth32A(context, 0, 255, widths);
    const int capitals = HeightOfCapitals(context);
    OUTLINETEXTMETRICA outline{}; // Type 1 fonts leave it as it is
    outline.otmsUnderscorePosition = -kMeasuredEm / 12;
    outline.otmsUnderscoreSize = kMeasuredEm / 20;
    outline.otmsStrikeoutPosition = kMeasuredEm / 4;
    GetOutlineTextMetricsA(context, sizeof outline, &outline);
    std::vector<float> pairs(shown.charSet == SHIFTJIS_CHARSET ? kFirstPair : 0, kMeasuredEm);
    // The ideographs behind these are all as wide as they are high.
    constexpr UINT kFirstSign = 0x8140, kLastSign = 0x879F;
    if (!pairs.empty()) GetCharWidthFloatA(context, kFirstSign, kLastSign, &pairs[kFirstSign - kFirstPair]);
    for (float& width : pairs) width /= kMeasuredEm;
    SelectObject(context, former);
    DeleteObject(font);
    DeleteDC(context);

    FontMeasures result{double(metrics.tmAscent) / kMeasuredEm,
                        double(capitals > 0 ? capitals : metrics.tmAscent) / kMeasuredEm,
                        double(metrics.tmDescent) / kMeasuredEm,
                        double(metrics.tmExternalLeading) / kMeasuredEm,
                        {},
                        {},
                        {},
                        -double(outline.otmsUnderscorePosition) / kMeasuredEm,
                        -double(outline.otmsStrikeoutPosition) / kMeasuredEm,
                        double(outline.otmsUnderscoreSize) / kMeasuredEm,
                        std::move(pairs)};
    for (int i = 0; i < 256; i++) {
        const char character = char(i);
        const std::u16string letters = gdi::Decode({&character, 1}, shown);
        const char16_t letter = letters.empty() ? u'\0' : letters[0];
        result.widths[i] = double(widths[i]) / kMeasuredEm;
        result.capitals[i] = InForm(ToCapital(letter), character, shown);
        result.smalls[i] = InForm(ToSmall(letter), character, shown);
    }
    return result;
}

} // namespace

size_t FontMeasures::LengthOf(std::string_view text) const {
    return !doubleByteWidths.empty() && text.size() > 1 && gdi::IsLeadByte(text[0], SHIFTJIS_CHARSET) ? 2 : 1;
}

double FontMeasures::WidthOf(std::string_view text) const {
    const UINT first = uint8_t(text[0]);
    return LengthOf(text) == 1 ? widths[first]
                               : doubleByteWidths[(first << 8 | uint8_t(text[1])) - kFirstPair];
}

const FontMeasures& MeasuresOf(int16_t font, uint8_t face) {
    static std::map<std::pair<const NamedFont*, uint8_t>, FontMeasures> known;
    const NamedFont& shown = ShownFace(font);
    const uint8_t shape = face & (kFaceBold | kFaceItalic);
    const auto found = known.find({&shown, shape});
    if (found != known.end()) return found->second;
    return known[{&shown, shape}] = Measure(shown, shape);
}

HFONT NewDrawingFont(int16_t font, uint8_t face, double emHeight) {
    return MakeFont(ShownFace(font), face, std::max(1, int(std::lround(emHeight))));
}
