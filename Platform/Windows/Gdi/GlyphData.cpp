// What programs read from a font itself: outlines, images, tables and kerning.
#include "Platform/Windows/Gdi/GlyphNumbers.h"
#include "Platform/Windows/Gdi/TextFont.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_BBOX_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

using namespace gdi;

// Table 'name' with nothing but the family's name in American English.
static std::string MakeNameTable(const std::string& family) {
    std::string table;
    for (const size_t word : {size_t(0), size_t(1), size_t(18), size_t(3), size_t(1), size_t(0x409),
                              size_t(1), 2 * family.size(), size_t(0)})
        table += {char(word >> 8), char(word)};
    for (const char letter : family) table += {'\0', letter};
    return table;
}

DWORD GetFontData(HDC hdc, DWORD table, DWORD offset, void* buffer, DWORD size) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return GDI_ERROR;
    const TextFont& font = FontOf(*dc);
    const FT_Face face = font.face;
    const FT_ULong tag = __builtin_bswap32(table);
    if (tag == FT_MAKE_TAG('n', 'a', 'm', 'e') && font.name.name != font.name.family) {
        // The font stands in for one of Windows, whose name programs expect.
        const std::string names = MakeNameTable(font.name.name);
        if (offset >= names.size()) return GDI_ERROR;
        return buffer ? DWORD(names.copy(static_cast<char*>(buffer), size, offset))
                      : DWORD(names.size() - offset);
    }
    FT_ULong length = 0;
    if (FT_Load_Sfnt_Table(face, tag, 0, nullptr, &length) != 0 || offset >= length) return GDI_ERROR;
    length -= offset;
    if (!buffer) return DWORD(length);
    length = std::min<FT_ULong>(length, size);
    if (length == 0) return 0;
    if (FT_Load_Sfnt_Table(face, tag, offset, static_cast<FT_Byte*>(buffer), &length) != 0) return GDI_ERROR;
    return DWORD(length);
}

DWORD GetGlyphIndicesW(HDC hdc, const char16_t* text, int count, WORD* glyphs, DWORD flags) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || !text || !glyphs || count < 0) return GDI_ERROR;
    const TextFont& font = FontOf(*dc);
    const WORD missing = flags & GGI_MARK_NONEXISTING_GLYPHS ? kNoGlyph : 0;
    std::transform(text, text + count, glyphs, [&](char16_t character) {
        const uint32_t glyph = font.GlyphOf(character);
        return glyph ? WORD(glyph) : missing;
    });
    return DWORD(count);
}

// ---- Glyph outlines

namespace {

double ValueOf(FIXED f) {
    return f.value + f.fract / 65536.0;
}

FIXED FixedOf(double value) {
    const int32_t fixed = int32_t(std::lround(value * 65536));
    return {WORD(fixed), int16_t(fixed >> 16)};
}

// Writes contours in the form of GGO_NATIVE: lines, and quadratic curves whose points between two control
// points are left out. The cubic curves of PostScript fonts stay cubic.
class NativeWriter {
public:
    std::string Write(const FT_Outline& outline) {
        int start = 0;
        for (int i = 0; i < outline.n_contours; i++) {
            const int end = outline.contours[i] + 1;
            if (end > start) WriteContour(outline, size_t(start), size_t(end - start));
            start = end;
        }
        return std::move(bytes);
    }

private:
    static POINTFX PointOf(FT_Vector v) { return {FixedOf(v.x / 64.0), FixedOf(v.y / 64.0)}; }

    void WriteContour(const FT_Outline& outline, size_t start, size_t count) {
        const auto point = [&](size_t i) { return outline.points[start + i % count]; };
        const auto isOnCurve = [&](size_t i) {
            return FT_CURVE_TAG(outline.tags[start + i % count]) == FT_CURVE_TAG_ON;
        };
        size_t first = 0;
        while (first < count && !isOnCurve(first)) first++;
        // Without any point on the curve, it starts in the middle between two others.
        const bool hasStart = first < count;
        if (!hasStart) first = 0;
        const FT_Vector from = point(first), to = hasStart ? from : point(count - 1);
        const FT_Vector origin{(from.x + to.x) / 2, (from.y + to.y) / 2};

        const size_t header = bytes.size();
        bytes += BytesOf(TTPOLYGONHEADER{0, TT_POLYGON_TYPE, PointOf(origin)});
        const size_t last = first + count;
        for (size_t i = first + (hasStart ? 1 : 0); i < last;) {
            std::vector<POINTFX> run;
            const bool isLine = isOnCurve(i);
            const bool isCubic = FT_CURVE_TAG(outline.tags[start + i % count]) == FT_CURVE_TAG_CUBIC;
            while (i < last && isOnCurve(i) == isLine) run.push_back(PointOf(point(i++)));
            if (!isLine) run.push_back(PointOf(i < last ? point(i++) : origin));
            WriteCurve(isLine ? TT_PRIM_LINE : isCubic ? TT_PRIM_CSPLINE : TT_PRIM_QSPLINE, run);
        }
        const DWORD size = DWORD(bytes.size() - header);
        std::memcpy(&bytes[header], &size, sizeof size);
    }

    void WriteCurve(WORD type, const std::vector<POINTFX>& points) {
        bytes += BytesOf(type) + BytesOf(WORD(points.size()));
        bytes.append(reinterpret_cast<const char*>(points.data()), points.size() * sizeof(POINTFX));
    }

    std::string bytes;
};

// A glyph as the text would show it and with a matrix applied, in units of 1/64 pixel. It stays in the face
// until another one is loaded. Null when there is none.
FT_Outline* LoadOutline(const TextFont& font, uint32_t glyph, const Matrix& matrix) {
    FT_Outline* const outline = font.LoadOutline(glyph);
    for (int i = 0; outline && i < outline->n_points; i++) {
        const FT_Vector& p = outline->points[i];
        const Vector moved = matrix({double(p.x) * font.fontUnit.x, double(p.y) * font.fontUnit.y}) * 64;
        outline->points[i] = {std::lround(moved.x), std::lround(moved.y)};
    }
    return outline;
}

// The pixels that the outline touches: its left and upper edge, and its size.
RECT BlackBox(FT_Outline& outline) {
    FT_BBox box{};
    if (outline.n_points > 0) FT_Outline_Get_BBox(&outline, &box);
    const auto floor = [](FT_Pos value) { return int(value >> 6); };
    const auto ceiling = [](FT_Pos value) { return int((value + 63) >> 6); };
    const int left = floor(box.xMin), top = ceiling(box.yMax);
    return {left, top, std::max(ceiling(box.xMax) - left, 1), std::max(top - floor(box.yMin), 1)};
}

std::string RenderOutline(FT_Outline& outline, int left, int top, int width, int height, bool gray) {
    const int stride = int(RowBytes(width, gray ? 8 : 1, 4));
    std::string pixels(size_t(stride) * size_t(height), 0);
    FT_Bitmap bitmap{};
    bitmap.rows = unsigned(height);
    bitmap.width = unsigned(width);
    bitmap.pitch = stride;
    bitmap.buffer = reinterpret_cast<unsigned char*>(pixels.data());
    bitmap.num_grays = 256;
    bitmap.pixel_mode = gray ? FT_PIXEL_MODE_GRAY : FT_PIXEL_MODE_MONO;
    FT_Outline_Translate(&outline, -FT_Pos(left) * 64, (FT_Pos(height) - top) * 64);
    FT_Outline_Get_Bitmap(FontLibrary(), &outline, &bitmap);
    if (gray) {
        for (char& pixel : pixels) pixel = char((uint8_t(pixel) * 64 + 127) / 255);
    }
    return pixels;
}

} // namespace

DWORD GetGlyphOutlineA(HDC hdc, UINT character, UINT format, GLYPHMETRICS* metrics, DWORD size, void* buffer,
                       const MAT2* m) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || !metrics || !m) return GDI_ERROR;
    TextFont& font = FontOf(*dc);
    const uint32_t glyph = format & GGO_GLYPH_INDEX ? character : font.GlyphOf(font.CharacterOf(character));
    // Here y goes upwards, other than in the matrix by which the text is turned.
    const Matrix turn{font.turn.xx, -font.turn.xy, -font.turn.yx, font.turn.yy, 0, 0};
    const Matrix matrix =
        turn * Matrix{ValueOf(m->eM11), ValueOf(m->eM12), ValueOf(m->eM21), ValueOf(m->eM22), 0, 0};
    const Vector advance = matrix({font.ExactAdvance(glyph), 0});
    // A width that the record can't hold is none at all.
    if (std::abs(advance.x) > INT16_MAX || std::abs(advance.y) > INT16_MAX) return GDI_ERROR;
    FT_Outline* outline = LoadOutline(font, glyph, matrix);
    if (!outline) return GDI_ERROR;
    const auto [left, top, width, height] = BlackBox(*outline);
    *metrics = {UINT(width), UINT(height), {left, top}, int16_t(Round(advance.x)), int16_t(Round(advance.y))};

    std::string data;
    switch (format & ~GGO_GLYPH_INDEX) {
    case GGO_METRICS:
        return 0;
    case GGO_NATIVE:
        data = NativeWriter().Write(*outline);
        break;
    case GGO_BITMAP:
    case GGO_GRAY8_BITMAP:
        if (outline->n_points == 0) return 0;
        if (RowBytes(width, 8, 4) * height > INT32_MAX) return GDI_ERROR;
        data = RenderOutline(*outline, left, top, width, height, format == GGO_GRAY8_BITMAP);
        break;
    default:
        return GDI_ERROR;
    }
    if (!buffer || size == 0) return DWORD(data.size());
    if (size < data.size()) return GDI_ERROR;
    std::memcpy(buffer, data.data(), data.size());
    return DWORD(data.size());
}
