// A logical font as a context draws it.
#pragma once

#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/FontFiles.h"
#include "Platform/Windows/Gdi/Signs.h"
#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

struct FT_Outline_;

namespace gdi {

// How much of each pixel a glyph covers (0 to 255), in rows. Its upper left pixel lies at (left, top) from
// the glyph's origin, with y downwards.
struct GlyphImage {
    int left, top, width, height;
    std::vector<uint8_t> coverage;
};

// Sizes are in pixels, along and across the line, as if the text weren't turned.
class TextFont {
public:
    // The matrix leads from logical units to pixels, without a shift.
    TextFont(const LOGFONTA& log, const Matrix& toPixels);

    FaceName name;
    const InstalledFont* file;
    FT_FaceRec_* face;
    const Signs* signs; // of a font without letters
    BYTE charSet;
    Vector logicalUnit; // pixels
    Vector fontUnit;    // pixels per unit of the font's design
    int ascent, descent, internalLeading, externalLeading;
    double averageWidth;
    Matrix turn; // from the line's own coordinates to the device's
    bool isTurned;

    // What the bytes of a text stand for. GlyphOf takes Unicode, too.
    std::u16string CharactersOf(std::string_view text) const;
    char16_t CharacterOf(UINT code) const; // a double-byte one has the first byte above the second
    uint32_t GlyphOf(char16_t character) const;
    // For the texts of windows, which may be in any alphabet: of another font when this one lacks the letter.
    uint32_t GlyphOfAnyFont(char16_t character);
    // In whole pixels, as lines are laid out; and as designed.
    int Advance(uint32_t glyph);
    double ExactAdvance(uint32_t glyph);
    // In the style that the text has, in units of the font's design with y upwards. It stays in the face
    // until another one is loaded. Null when there is none.
    FT_Outline_* LoadOutline(uint32_t glyph) const;
    // The outline from the origin on, in the line's coordinates with y downwards.
    Path OutlineOf(uint32_t glyph) const;
    // Turned as the text is. The fraction, in quarters of a pixel, is where in a pixel the origin lies.
    const GlyphImage& Image(uint32_t glyph, bool smooth, int xQuarters, int yQuarters);

    double UnderlineTop() const;
    double UnderlineThickness() const;
    double StrikeOutTop() const;

private:
    void MeasureLines(int height);
    // Whose glyph it is; its number there remains.
    TextFont* OtherFontOf(uint32_t& glyph) const;
    GlyphImage Render(uint32_t glyph, bool smooth, int xQuarters, int yQuarters) const;

    LOGFONTA log;
    Matrix toPixels;
    bool emboldens, slants; // the font has no such style
    // Those that lend their letters. The upper byte of a glyph's number tells which one, from 1 on.
    std::vector<std::unique_ptr<TextFont>> others;
    std::unordered_map<uint32_t, int> advances;
    std::unordered_map<uint64_t, GlyphImage> images;
};

// The context's font, kept until many others have been used.
TextFont& FontOf(const DeviceContext& dc);

// What the font measures, in logical units.
TEXTMETRICA MetricsOf(const TextFont& font, const LOGFONTA& log);

// A laid-out line of text. Its letters stand on whole pixels, unless the caller says how far they are apart:
// who knows that may know it more finely.
struct TextLine {
    std::vector<uint32_t> glyphs;
    std::vector<double> ends;   // of each byte of the text, in pixels from the line's start
    std::vector<size_t> places; // of each glyph's first byte
    double width = 0;
    bool hasDistances = false;
};
TextLine LayOut(const DeviceContext& dc, TextFont& font, std::string_view text, const int* distances);

} // namespace gdi
