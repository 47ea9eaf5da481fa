#include "TOOLPROJ/PDF/Fonts/TrueType.h"

#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/exportfilter/Support/Texts.h"

#include <algorithm>
#include <cmath>

namespace {
// The numbers by which fonts are classed, at their places in 'OS/2'.
constexpr size_t kWeightClass = 4, kFamilyType = 32, kSerifStyle = 33, kWeight = 34, kProportion = 35,
                 kContrast = 36, kArmStyle = 38;
constexpr uint8_t kTextFamily = 2, kScriptFamily = 3, kDecorativeFamily = 4, kPictorialFamily = 5,
                  kMonospaced = 9;

constexpr uint16_t kBoldStyle = 1, kItalicStyle = 2; // in 'head'

// Empty when the font has it neither in Windows' American English nor in the Macintosh's.
std::string FindName(const FontTableBytes& table, uint16_t id) {
    constexpr size_t kRecordSize = 12, kLongest = 255;
    constexpr struct {
        uint32_t platformAndEncoding;
        uint16_t language;
        size_t characterSize;
    } kKinds[] = {{0x00030001, 1033, 2}, {0x00010000, 0, 1}};
    const size_t end = std::min(6 + table.Word(2) * kRecordSize, table.size());
    for (const auto& [kind, language, step] : kKinds)
        for (size_t at = 6; at < end; at += kRecordSize) {
            if (table.Long(at) != kind || table.Word(at + 4) != language || table.Word(at + 6) != id)
                continue;
            const std::string_view text = table.Part(size_t(table.Word(4)) + table.Word(at + 10),
                                                     std::min<size_t>(table.Word(at + 8), kLongest));
            std::string name;
            for (size_t i = step - 1; i < text.size(); i += step) name += text[i];
            return name;
        }
    return "";
}

class Describer {
public:
    Describer(const TrueTypeFontData& data, uint8_t charset, bool isComposite)
        : data(data), os2(data.os2), post(data.ReadTable(FourCC("post"))), isComposite(isComposite),
          family(isComposite ? kPictorialFamily : os2.Byte(kFamilyType)) {
        font.subtype = "TrueType"_name;
        font.charset = charset;
    }

    std::optional<FontRecord> Describe(const std::string& face) {
        if (!data.IsReadable() || post.size() < kPostHeaderSize) return std::nullopt;
        const std::string postScriptName = ReadNames(face);
        if (font.baseFont.empty()) return std::nullopt;
        for (const std::string& name : {font.baseFont, postScriptName})
            if (IsStandardFontName(name)) return StandardFont(name);

        const std::optional<GlyphIds> map = data.BuildCodeToGlyphMap(font.charset);
        if (!map) return std::nullopt;
        glyphs = *map;
        font.encoding = "UserEncoding"_name;
        if (!IsSymbolic() && !BuildEncodingFromPost()) return std::nullopt;
        ComputeMetrics();
        font.maxWidth = Scaled(data.hhea.Word(10));
        if (!isComposite && !ComputeWidths()) return std::nullopt;
        return std::move(font);
    }

private:
    int32_t Scaled(int32_t units) const {
        return int32_t(std::ceil(units * 1000.0 / data.head.Word(18) - 0.5));
    }
    uint16_t MacStyle() const { return data.head.Word(44); }

    bool IsSymbolic() const {
        const bool hasSymbolPage = os2.Word(0) > 0 && os2.Long(78) >> 31;
        return hasSymbolPage || family == kPictorialFamily || font.charset == SYMBOL_CHARSET;
    }

    // Answers the PostScript name.
    std::string ReadNames(const std::string& face) {
        const FontTableBytes table = data.ReadTable(FourCC("name"));
        const std::string familyName = FindName(table, 1);
        std::string postScriptName = FindName(table, 6);
        font.baseFont = !face.empty() ? face : !familyName.empty() ? familyName : postScriptName;
        if (!familyName.empty() && MacStyle() & (kBoldStyle | kItalicStyle))
            font.baseFont += std::string(",") + (MacStyle() & kBoldStyle ? "Bold" : "") +
                             (MacStyle() & kItalicStyle ? "Italic" : "");
        RemoveBlanksFromFirst(font.baseFont);
        return postScriptName;
    }

    bool BuildEncodingFromPost() {
        constexpr uint32_t kStandardOrder = 0x10000, kIndexed = 0x20000, kOffsets = 0x25000,
                           kNameless = 0x30000;
        constexpr int32_t kMostDifferences = 200;
        const uint32_t format = post.Long(0);
        if (format != kStandardOrder && format != kIndexed && format != kOffsets && format != kNameless)
            return false;

        const std::vector<std::string_view> ownNames =
            format == kIndexed ? ReadPostNames(post) : std::vector<std::string_view>();
        const auto nameInFont = [&](size_t glyph) {
            constexpr size_t kEntries = kPostHeaderSize + 2;
            if (format == kNameless || (format != kStandardOrder && glyph >= post.Word(kPostHeaderSize)))
                return kNotDefined;
            const size_t index = format == kStandardOrder ? glyph
                                 : format == kIndexed
                                     ? post.Word(kEntries + 2 * glyph)
                                     : uint16_t(int(glyph) + int8_t(post.Byte(kEntries + glyph)));
            if (index < kStandardGlyphCount) return CodeToGlyph(uint32_t(index), "MacIndexEncoding"_name);
            const size_t own = index - kStandardGlyphCount;
            return own < ownNames.size() && !ownNames[own].empty() ? GetNameIdForText(ownNames[own])
                                                                   : kNotDefined;
        };
        // The character's own name comes first: a glyph that serves two of them, such as the hyphen and the
        // soft hyphen, has the name of one alone in the font, and a search would look for the other in vain.
        const Characters characters = CodesToUnicode(font.charset);
        const auto nameOf = [&](size_t code) {
            if (!glyphs[code]) return kNotDefined;
            const NameId name = NameOfLetter(characters[code]);
            return name != kNotDefined ? name : nameInFont(glyphs[code]);
        };
        for (size_t code = 0; code < glyphs.size(); ++code) font.glyphNames[code] = nameOf(code);
        font.encoding = ChooseBaseEncoding(font.glyphNames, kMostDifferences, font.differenceCount);
        return true;
    }

    // The ascent, unless the character can be measured.
    int32_t HeightOf(char code, bool isMeasured) const {
        const FontTableBytes glyph = isMeasured ? data.ReadGlyph(glyphs[size_t(code)]) : FontTableBytes();
        const int32_t height = Scaled(glyph.Signed(8) - glyph.Signed(4));
        return height ? height : font.ascent;
    }

    void ComputeMetrics() {
        const int32_t above = os2.Word(74), below = os2.Word(76);
        font.ascent = Scaled(above);
        font.descent = -Scaled(below);
        font.leading = std::max(Scaled(above + below - data.head.Word(18)), 0);
        font.italicAngle = post.Signed(4);
        font.xHeight = HeightOf('x', family == kTextFamily || family == kScriptFamily);
        font.capHeight = HeightOf('H', family >= kTextFamily && family <= kDecorativeFamily);
        for (size_t i = 0; i < font.fontBBox.size(); ++i)
            font.fontBBox[i] = Scaled(data.head.Signed(36 + 2 * i));
        font.flags = Flags();
        const bool isBold = MacStyle() & kBoldStyle || os2.Word(kWeightClass) >= kLeastBold;
        font.face = (isBold ? kFaceBold : 0) | (MacStyle() & kItalicStyle ? kFaceItalic : 0);

        // By weight, how many stems go into the height of a capital; by contrast, how thick level ones are.
        constexpr double kStems[] = {10, 10, 40, 30, 17, 10, 7.5, 5.5, 4.5, 3.5, 2.5, 1.5};
        constexpr double kThickness[] = {1, 1, 1, 0.8, 0.6, 0.4, 0.3, 0.2, 0.1, 0.05};
        const double stems = kStems[os2.Byte(kWeight) < std::size(kStems) ? os2.Byte(kWeight) : 0];
        const double thickness =
            kThickness[os2.Byte(kContrast) < std::size(kThickness) ? os2.Byte(kContrast) : 0];
        font.stemV = int32_t(font.capHeight / stems);
        font.stemH = int32_t(font.capHeight / (stems / thickness));
    }

    int32_t Flags() const {
        const uint8_t serifs = os2.Byte(kSerifStyle), arms = os2.Byte(kArmStyle);
        const bool isSans = serifs >= 11 && serifs <= 13,
                   hasSerifArms = arms == 5 || arms == 6 || arms == 10 || arms == 11;
        const bool isLatin =
            font.encoding == "WinAnsiEncoding"_name || font.encoding == "StandardEncoding"_name;
        return (os2.Byte(kProportion) == kMonospaced ? kFixedPitch : 0) |
               (family == kScriptFamily ? kScript : 0) | (family == kDecorativeFamily ? kAllCap : 0) |
               (MacStyle() & kItalicStyle ? kItalic : 0) | (IsSymbolic() ? kSymbolic : 0) |
               (isLatin ? kNonsymbolic : 0) | (!isSans && hasSerifArms ? kSerif : 0);
    }

    bool ComputeWidths() {
        const size_t metricCount = data.hhea.Word(34);
        const FontTableBytes metrics = data.ReadTable(FourCC("hmtx"), 0, 4 * metricCount);
        if (metricCount == 0 || metrics.size() < 4 * metricCount) return false;
        const auto widthOf = [&](size_t glyph) {
            return Scaled(metrics.Word(4 * std::min(glyph, metricCount - 1)));
        };
        font.missingWidth = widthOf(0);

        // Some fonts don't count the blank among their characters; its width is needed all the same.
        const int32_t first = os2.Word(64), last = os2.Word(66);
        font.firstChar = std::min<int32_t>(first, ' ');
        const int32_t lastChar = std::clamp(first < 256 ? last : last - first + ' ', font.firstChar, 255);
        const size_t usual = glyphs['0'] ? glyphs['0'] : metricCount - 1;
        // Japanese ones have signs of two widths.
        const bool isEven = std::ranges::all_of(
            glyphs, [&](size_t glyph) { return glyph == 0 || widthOf(glyph) == widthOf(usual); });
        if (font.flags & kFixedPitch && isEven) {
            // The width of all other codes is the missing one.
            font.avgWidth = font.missingWidth = widthOf(usual);
            font.widths = {font.avgWidth};
            return true;
        }
        int64_t sum = 0, count = 0;
        font.maxWidth = std::max(widthOf(metricCount - 1), font.missingWidth);
        for (int32_t code = font.firstChar; code <= lastChar; ++code) {
            const size_t glyph = glyphs[size_t(code)];
            font.widths.push_back(widthOf(glyph));
            if (glyph == 0 && metricCount > 1) continue;
            font.maxWidth = std::max(font.maxWidth, font.widths.back());
            sum += font.widths.back();
            ++count;
        }
        font.avgWidth = count ? int32_t(sum / count) : widthOf(metricCount - 1);
        return true;
    }

    const TrueTypeFontData& data;
    const FontTableBytes& os2;
    const FontTableBytes post;
    const bool isComposite;
    const uint8_t family;
    GlyphIds glyphs{};
    FontRecord font;
};
} // namespace

std::optional<FontRecord> DescribeTrueTypeFont(const TrueTypeFontData& data, const std::string& face,
                                               uint8_t charset, bool isComposite) {
    return Describer(data, charset, isComposite).Describe(face);
}
