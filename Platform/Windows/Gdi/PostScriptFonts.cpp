#include "Platform/Windows/Gdi/PostScriptFonts.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/FontFiles.h"
#include "Platform/Windows/Gdi/Objects.h"
#include "Platform/Windows/Gdi/Signs.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <ft2build.h>
#include <numeric>
#include <string_view>
#include FT_FREETYPE_H
#include FT_FONT_FORMATS_H
#include FT_TYPE1_TABLES_H

namespace gdi {
namespace {

// Lengths are thousandths of the text's size.
struct ExtendedMetrics {
    int16_t etmSize = sizeof(ExtendedMetrics), etmPointSize = 12, etmOrientation = 0, etmMasterHeight = 1000;
    int16_t etmMinScale = 3, etmMaxScale = 1000, etmMasterUnits = 1000;
    int16_t etmCapHeight, etmXHeight, etmLowerCaseAscent, etmLowerCaseDescent;
    int16_t etmSlant; // tenths of a degree
    int16_t others[14] = {};
};
static_assert(sizeof(ExtendedMetrics) == 52);

using Widths = std::array<int16_t, 256 - ' '>; // from the blank on

// The metrics, the widths and a zero for the texts that are left out follow it.
#pragma pack(push, 1)
struct MetricsHeader {
    static constexpr uint32_t kSize = 147, kWidthsAt = kSize + sizeof(ExtendedMetrics),
                              kNoTextAt = kWidthsAt + sizeof(Widths);
    uint16_t dfVersion = 0x100;
    uint32_t dfSize = kNoTextAt + 1;
    char dfCopyright[60] = {};
    uint16_t dfType = 0x81, dfPoints = 10, dfVertRes = 300, dfHorizRes = 300;
    int16_t dfAscent, dfInternalLeading, dfExternalLeading = 0;
    uint8_t dfItalic, dfUnderline = 0, dfStrikeOut = 0;
    int16_t dfWeight;
    uint8_t dfCharSet;
    int16_t dfPixWidth = 0, dfPixHeight = 1000;
    uint8_t dfPitchAndFamily;
    int16_t dfAvgWidth, dfMaxWidth;
    uint8_t dfFirstChar = ' ', dfLastChar = 255, dfDefaultChar = 0,
            dfBreakChar = 0; // these two from the first
    uint16_t dfWidthBytes = 0;
    uint32_t dfDevice = kNoTextAt, dfFace = kNoTextAt, dfBitsPointer = 0, dfBitsOffset = 0;
    uint16_t dfSizeFields = 30;
    uint32_t dfExtMetricsOffset = kSize, dfExtentTable = kWidthsAt;
    uint32_t dfOriginTable = 0, dfPairKernTable = 0, dfTrackKernTable = 0;
    uint32_t dfDriverInfo = kNoTextAt, dfReserved = 0;
};
#pragma pack(pop)
static_assert(sizeof(MetricsHeader) == MetricsHeader::kSize);

class Measures {
public:
    explicit Measures(const InstalledFont& font) : face(OpenFont(font)) {}

    int16_t Scaled(double units) const { return int16_t(std::lround(units * 1000 / face->units_per_EM)); }

    // 0 for a character that the font hasn't got.
    int16_t Height(char16_t character) const {
        const bool isThere = Load(FT_Get_Char_Index(face, character));
        return isThere ? Scaled(double(face->glyph->metrics.horiBearingY)) : int16_t(0);
    }
    int16_t Width(uint8_t code) const {
        const bool isThere =
            Load(signs ? signs->glyphs[code] : FT_Get_Char_Index(face, DecodeCode(code, ANSI_CHARSET)));
        return isThere ? Scaled(double(face->glyph->metrics.horiAdvance)) : int16_t(0);
    }
    double ItalicAngle() const {
        PS_FontInfoRec info{};
        return FT_Get_PS_Font_Info(face, &info) == 0 ? double(info.italic_angle) : 0;
    }

    const FT_Face face;
    const Signs* const signs = SignsOf(face); // of a font without letters

private:
    bool Load(FT_UInt glyph) const { return glyph && FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) == 0; }
};

} // namespace

bool HasFittingProgram(const InstalledFont& font) {
    const FT_Face face = OpenFont(font);
    const auto isStandard = [](FT_CharMap map) { return map->encoding == FT_ENCODING_ADOBE_STANDARD; };
    return FT_Get_Font_Format(face) == std::string_view("Type 1") &&
           (SignsOf(face) || std::any_of(face->charmaps, face->charmaps + face->num_charmaps, isStandard));
}

std::string PostScriptNameOf(const std::string& family, bool isBold, bool isItalic) {
    const InstalledFont& font = FindStyle(family, isBold ? FW_BOLD : FW_NORMAL, isItalic);
    if (font.family != family) return ""; // another one stands for it
    const char* const name = FT_Get_Postscript_Name(OpenFont(font));
    return name ? name : "";
}

std::string MakeProgramHeader(const InstalledFont& font) {
    const Measures measures(font);
    const FT_BBox& box = measures.face->bbox;
    const char* name = FT_Get_Postscript_Name(measures.face);
    char text[1024];
    std::snprintf(text, sizeof text,
                  "%%!PS-AdobeFont-1.0: %s\n"
                  "/FamilyName (%s) readonly def\n"
                  "/isFixedPitch %s def\n"
                  "/FontName /%s def\n"
                  "/Encoding %s def\n"
                  "/FontBBox {%d %d %d %d} readonly def\n",
                  name ? name : "", font.family.c_str(), font.fixedPitch ? "true" : "false", name ? name : "",
                  measures.signs ? "256 array" : "StandardEncoding", measures.Scaled(double(box.xMin)),
                  measures.Scaled(double(box.yMin)), measures.Scaled(double(box.xMax)),
                  measures.Scaled(double(box.yMax)));
    return text;
}

std::string MakeMetricsFile(const InstalledFont& font) {
    const Measures measures(font);
    if (!measures.signs && !measures.Width('A')) return "";
    const FT_Face face = measures.face;
    Widths widths;
    for (size_t i = 0; i < widths.size(); ++i) widths[i] = measures.Width(uint8_t(' ' + i));
    const auto count = std::count_if(widths.begin(), widths.end(), [](int16_t width) { return width > 0; });

    MetricsHeader header;
    header.dfAscent = measures.Scaled(face->ascender);
    header.dfInternalLeading = std::max<int16_t>(measures.Scaled(face->ascender - face->descender) - 1000, 0);
    header.dfItalic = font.italic;
    header.dfWeight = int16_t(font.weight);
    header.dfCharSet = measures.signs ? SYMBOL_CHARSET : ANSI_CHARSET;
    header.dfPitchAndFamily = font.fixedPitch ? 0 : 1;
    header.dfAvgWidth = int16_t(std::accumulate(widths.begin(), widths.end(), 0) / std::max<long>(count, 1));
    header.dfMaxWidth = *std::max_element(widths.begin(), widths.end());

    ExtendedMetrics more;
    more.etmCapHeight = measures.Height('H');
    more.etmXHeight = measures.Height('x');
    more.etmLowerCaseAscent = measures.Height('d');
    more.etmLowerCaseDescent = measures.Scaled(face->descender);
    more.etmSlant = int16_t(std::lround(measures.ItalicAngle() * 10));
    return BytesOf(header) + BytesOf(more) + BytesOf(widths) + '\0';
}

} // namespace gdi
