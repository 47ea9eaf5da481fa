// Measures of fonts and texts.
#include "Platform/Windows/Gdi/TextFont.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <ft2build.h>
#include <functional>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

using namespace gdi;

TEXTMETRICA gdi::MetricsOf(const TextFont& font, const LOGFONTA& log) {
    const auto across = [&](double pixels) { return Round(pixels / font.logicalUnit.y); };
    const auto along = [&](double pixels) { return Round(pixels / font.logicalUnit.x); };
    TEXTMETRICA metrics{};
    metrics.tmAscent = across(font.ascent);
    metrics.tmDescent = across(font.descent);
    metrics.tmHeight = metrics.tmAscent + metrics.tmDescent;
    metrics.tmInternalLeading = across(font.internalLeading);
    metrics.tmExternalLeading = across(font.externalLeading);
    metrics.tmAveCharWidth = along(font.averageWidth);
    metrics.tmMaxCharWidth = along(font.face->max_advance_width * font.fontUnit.x);
    metrics.tmWeight = log.lfWeight ? log.lfWeight : font.file->weight;
    metrics.tmDigitizedAspectX = metrics.tmDigitizedAspectY = kPixelsPerInch;
    metrics.tmFirstChar = 32;
    metrics.tmLastChar = 255;
    metrics.tmDefaultChar = 31;
    metrics.tmBreakChar = 32;
    metrics.tmItalic = log.lfItalic;
    metrics.tmUnderlined = log.lfUnderline;
    metrics.tmStruckOut = log.lfStrikeOut;
    // Here the lowest bit means the contrary of what it does in a logical font.
    const bool isFixed = (font.name.pitchAndFamily & 3) == FIXED_PITCH;
    metrics.tmPitchAndFamily = BYTE((font.name.pitchAndFamily & 0xF0) | TMPF_VECTOR | TMPF_TRUETYPE |
                                    (isFixed ? 0 : int(TMPF_FIXED_PITCH)));
    metrics.tmCharSet = font.charSet == DEFAULT_CHARSET ? BYTE(ANSI_CHARSET) : font.charSet;
    return metrics;
}

BOOL GetTextMetricsA(HDC hdc, TEXTMETRICA* metrics) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    *metrics = MetricsOf(FontOf(*dc), dc->now.font->log);
    return TRUE;
}

int GetTextFaceA(HDC hdc, int size, char* face) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return 0;
    const std::string& name = FontOf(*dc).name.name;
    const int needed = int(name.size()) + 1;
    if (!face) return needed;
    if (size <= 0) return 0;
    const int copied = std::min(size, needed);
    std::memcpy(face, name.data(), size_t(copied) - 1);
    face[copied - 1] = 0;
    return copied;
}

// ---- The outline's own measures

UINT GetOutlineTextMetricsA(HDC hdc, UINT size, OUTLINETEXTMETRICA* metrics) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return 0;
    const TextFont& font = FontOf(*dc);
    const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(font.face, FT_SFNT_OS2));
    const auto* post = static_cast<const TT_Postscript*>(FT_Get_Sfnt_Table(font.face, FT_SFNT_POST));
    const auto* hhea = static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(font.face, FT_SFNT_HHEA));
    const auto* head = static_cast<const TT_Header*>(FT_Get_Sfnt_Table(font.face, FT_SFNT_HEAD));
    if (!os2 || !post || !hhea || !head) return 0;
    const auto across = [&](double units) { return Round(units * font.fontUnit.y / font.logicalUnit.y); };
    const auto along = [&](double units) { return Round(units * font.fontUnit.x / font.logicalUnit.x); };

    OUTLINETEXTMETRICA m{};
    m.otmTextMetrics = MetricsOf(font, dc->now.font->log);
    std::memcpy(&m.otmPanoseNumber, os2->panose, sizeof m.otmPanoseNumber);
    m.otmfsSelection = os2->fsSelection;
    m.otmfsType = os2->fsType;
    m.otmsCharSlopeRise = hhea->caret_Slope_Rise;
    m.otmsCharSlopeRun = hhea->caret_Slope_Run;
    m.otmItalicAngle = Round(double(post->italicAngle) / 0x10000 * 10);
    m.otmEMSquare = head->Units_Per_EM;
    m.otmAscent = across(os2->sTypoAscender);
    m.otmDescent = across(os2->sTypoDescender);
    m.otmLineGap = UINT(across(os2->sTypoLineGap));
    m.otmsCapEmHeight = UINT(across(os2->sCapHeight));
    m.otmsXHeight = UINT(across(os2->sxHeight));
    m.otmrcFontBox = {along(head->xMin), across(head->yMax), along(head->xMax), across(head->yMin)};
    m.otmMacAscent = across(hhea->Ascender);
    m.otmMacDescent = across(hhea->Descender);
    m.otmMacLineGap = UINT(across(hhea->Line_Gap));
    m.otmusMinimumPPEM = head->Lowest_Rec_PPEM;
    m.otmptSubscriptSize = {along(os2->ySubscriptXSize), across(os2->ySubscriptYSize)};
    m.otmptSubscriptOffset = {along(os2->ySubscriptXOffset), across(os2->ySubscriptYOffset)};
    m.otmptSuperscriptSize = {along(os2->ySuperscriptXSize), across(os2->ySuperscriptYSize)};
    m.otmptSuperscriptOffset = {along(os2->ySuperscriptXOffset), across(os2->ySuperscriptYOffset)};
    m.otmsStrikeoutSize = UINT(across(os2->yStrikeoutSize));
    m.otmsStrikeoutPosition = across(os2->yStrikeoutPosition);
    m.otmsUnderscoreSize = across(post->underlineThickness);
    m.otmsUnderscorePosition = across(post->underlinePosition);

    std::string names;
    const auto place = [&](const std::string& name) {
        const DWORD at = DWORD(sizeof m + names.size());
        names.append(name).push_back(0);
        return at;
    };
    const std::string fullName = FullNameOf(font.name, *font.file);
    m.otmpFamilyName = place(font.name.name);
    m.otmpFaceName = place(fullName);
    m.otmpStyleName = place(font.file->style);
    m.otmpFullName = place(fullName);
    m.otmSize = UINT(sizeof m + names.size());
    if (!metrics) return m.otmSize;
    const std::string bytes = BytesOf(m) + names;
    const size_t copied = std::min<size_t>(size, bytes.size());
    std::memcpy(metrics, bytes.data(), copied);
    return UINT(copied);
}

// ---- Characters

// Calls back with the glyph of each code from first to last; answers whether there is a context and a sound
// range.
template <class Callback> static BOOL ForCodes(HDC hdc, UINT first, UINT last, Callback&& callback) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || last < first || last > 0xFFFF) return FALSE;
    TextFont& font = FontOf(*dc);
    for (UINT code = first; code <= last; code++) {
        callback(font, font.GlyphOf(font.CharacterOf(code)), code - first);
    }
    return TRUE;
}

BOOL GetCharWidth32A(HDC dc, UINT first, UINT last, int* widths) {
    return ForCodes(dc, first, last, [&](TextFont& font, uint32_t glyph, UINT i) {
        widths[i] = Round(font.Advance(glyph) / font.logicalUnit.x);
    });
}

BOOL GetCharWidthFloatA(HDC dc, UINT first, UINT last, float* widths) {
    return ForCodes(dc, first, last, [&](TextFont& font, uint32_t glyph, UINT i) {
        widths[i] = float(font.ExactAdvance(glyph) / font.logicalUnit.x);
    });
}

// ---- Texts

BOOL GetTextExtentPoint32A(HDC dc, const char* text, int length, SIZE* size) {
    return GetTextExtentExPointA(dc, text, length, 0, nullptr, nullptr, size);
}

BOOL GetTextExtentExPointA(HDC hdc, const char* text, int length, int maxWidth, int* fits, int* ends,
                           SIZE* size) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || length < 0 || (!text && length > 0) || !size) return FALSE;
    TextFont& font = FontOf(*dc);
    const TextLine line = LayOut(*dc, font, {text, size_t(length)}, nullptr);
    const auto logical = [&](double pixels) { return Round(pixels / font.logicalUnit.x); };
    int count = 0;
    while (count < length && (!fits || logical(line.ends[size_t(count)]) <= maxWidth)) {
        if (ends) ends[count] = logical(line.ends[size_t(count)]);
        count++;
    }
    if (fits) *fits = count;
    *size = {logical(line.width), Round((font.ascent + font.descent) / font.logicalUnit.y)};
    return TRUE;
}
