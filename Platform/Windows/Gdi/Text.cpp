// Drawing lines of text.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/GlyphNumbers.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Smooth.h"
#include "Platform/Windows/Gdi/TextFont.h"
#include <algorithm>
#include <cmath>
#include <cstring>

using namespace gdi;

namespace {

bool WantsSmoothText(const DeviceContext& dc) {
    return dc.Target()->depth > 8 && dc.now.font->log.lfQuality != NONANTIALIASED_QUALITY;
}

// Puts glyphs on a context's pixels.
class GlyphPainter {
public:
    GlyphPainter(DeviceContext& dc, TextFont& font)
        : font(font), painter(dc, dc.now.textColor), smooth(WantsSmoothText(dc)) {}

    void Draw(uint32_t glyph, Vector at) {
        // Without grey edges a letter keeps its shape on whole pixels alone.
        if (!smooth && !font.isTurned) at = {double(Round(at.x)), double(Round(at.y))};
        const int x = int(std::floor(at.x * 4 + 0.5)), y = int(std::floor(at.y * 4 + 0.5));
        const GlyphImage& image = font.Image(glyph, smooth, x & 3, y & 3);
        const uint8_t* row = image.coverage.data();
        for (int i = 0; i < image.height; i++, row += image.width) {
            painter.Draw((y >> 2) + image.top + i, (x >> 2) + image.left, image.width, row);
        }
    }

private:
    TextFont& font;
    SmoothPainter painter;
    bool smooth;
};

// A line of text at its place: what is drawn lies at multiples of the line's own directions from its origin,
// which is the start of the base line.
struct PlacedLine {
    const TextFont& font;
    const TextLine& line;
    Vector origin; // device coordinates

    Vector At(double along, double down) const { return origin + font.turn.Turned({along, down}); }
    Outline Box(double left, double top, double right, double bottom) const {
        Outline box;
        box.points = {At(left, top), At(right, top), At(right, bottom), At(left, bottom)};
        box.EndFigure(true);
        return box;
    }
    double StartOf(size_t glyph) const {
        const size_t place = line.places[glyph];
        return place == 0 ? 0 : line.ends[place - 1];
    }
};

PlacedLine Place(const DeviceContext& dc, const TextFont& font, const TextLine& line, POINT at) {
    Vector origin = dc.ToDevice(at);
    if (!font.isTurned)
        origin = {line.hasDistances ? origin.x : double(Round(origin.x)), double(Round(origin.y))};
    PlacedLine placed{font, line, origin};
    const UINT align = dc.now.textAlign;
    const double before = (align & TA_CENTER) == TA_CENTER ? std::floor(line.width / 2)
                          : align & TA_RIGHT               ? line.width
                                                           : 0;
    const int down = (align & TA_BASELINE) == TA_BASELINE ? 0
                     : align & TA_BOTTOM                  ? -font.descent
                                                          : font.ascent;
    placed.origin = placed.At(-before, down);
    return placed;
}

Brush SolidBrush(COLORREF color) {
    Brush brush;
    brush.log.lbColor = color;
    return brush;
}

void FillSolid(DeviceContext& dc, const Outline& outline, COLORREF color) {
    const int rop2 = std::exchange(dc.now.rop2, R2_COPYPEN);
    Fill(dc, outline, WINDING, SolidBrush(color));
    dc.now.rop2 = rop2;
}

Path OutlineOf(const PlacedLine& placed) {
    Path path;
    for (size_t i = 0; i < placed.line.glyphs.size(); i++) {
        Path glyph = placed.font.OutlineOf(placed.line.glyphs[i]);
        const Vector at = placed.At(placed.StartOf(i), 0);
        glyph.Transform(placed.font.turn * Matrix{1, 0, 0, 1, at.x, at.y});
        path.Append(glyph);
    }
    return path;
}

void DrawLine(DeviceContext& dc, TextFont& font, const PlacedLine& placed) {
    const TextLine& line = placed.line;
    if (dc.now.backMode == OPAQUE) {
        FillSolid(dc, placed.Box(0, -font.ascent, line.width, font.descent), dc.now.backColor);
    }
    constexpr int kHighestImages = 300;
    if (font.ascent + font.descent <= kHighestImages) {
        GlyphPainter painter(dc, font);
        for (size_t i = 0; i < line.glyphs.size(); i++) {
            painter.Draw(line.glyphs[i], placed.At(placed.StartOf(i), 0));
        }
    } else {
        const bool antialiased = std::exchange(dc.antialiased, WantsSmoothText(dc));
        FillSolid(dc, Flatten(OutlineOf(placed)), dc.now.textColor);
        dc.antialiased = antialiased;
    }
    const auto strike = [&](double top) {
        FillSolid(dc, placed.Box(0, top, line.width, top + font.UnderlineThickness()), dc.now.textColor);
    };
    if (dc.now.font->log.lfUnderline) strike(font.UnderlineTop());
    if (dc.now.font->log.lfStrikeOut) strike(font.StrikeOutTop());
}

TextLine LayOutGlyphs(TextFont& font, const char* text, size_t count) {
    TextLine line;
    for (size_t i = 0; i < count; i++) {
        WORD glyph;
        std::memcpy(&glyph, text + i * sizeof glyph, sizeof glyph);
        line.places.push_back(i);
        line.glyphs.push_back(glyph);
        line.ends.push_back(line.width += font.Advance(glyph));
    }
    return line;
}

// The current position goes to the end of the text, which for texts that end at it is their start.
void MovePosition(DeviceContext& dc, const TextFont& font, const TextLine& line) {
    const UINT align = dc.now.textAlign;
    if (!(align & TA_UPDATECP) || (align & TA_CENTER) == TA_CENTER) return;
    const Vector move = font.turn.Turned({align & TA_RIGHT ? -line.width : line.width, 0});
    dc.now.position = Rounded(dc.toDevice.Inverse()(dc.ToDevice(dc.now.position) + move));
}

} // namespace

BOOL ExtTextOutA(HDC hdc, int x, int y, UINT options, const RECT* rectangle, const char* text, UINT length,
                 const int* distances) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || (length > 0 && !text)) return FALSE;
    if (!(options & (ETO_OPAQUE | ETO_CLIPPED))) rectangle = nullptr;
    TextFont& font = FontOf(*dc);
    const std::string_view characters(text ? text : "", length);
    const bool isGlyphs = options & ETO_GLYPH_INDEX;
    const TextLine line =
        isGlyphs ? LayOutGlyphs(font, text, length) : LayOut(*dc, font, characters, distances);
    const POINT at = dc->now.textAlign & TA_UPDATECP ? dc->now.position : POINT{x, y};
    const PlacedLine placed = Place(*dc, font, line, at);
    const RECT box = rectangle ? DeviceBox(*dc, *rectangle) : RECT{};

    if (dc->pathOpen) {
        dc->path.Append(OutlineOf(placed));
        dc->figureOpen = false;
    } else if (dc->Target()) {
        if (rectangle && options & ETO_OPAQUE) {
            const Brush background = SolidBrush(dc->now.backColor);
            Painter painter(*dc, background, R2_COPYPEN);
            FillBox(painter, box);
        }
        if (!line.glyphs.empty()) {
            const std::optional<Area> clip = dc->now.clip;
            if (rectangle && options & ETO_CLIPPED) CombineClip(*dc, Area(box), RGN_AND);
            DrawLine(*dc, font, placed);
            if (rectangle && options & ETO_CLIPPED) {
                dc->now.clip = clip;
                dc->ClipChanged();
            }
        }
    }
    MovePosition(*dc, font, line);
    return TRUE;
}

BOOL TextOutA(HDC dc, int x, int y, const char* text, int length) {
    return length >= 0 && ExtTextOutA(dc, x, y, 0, nullptr, text, UINT(length), nullptr);
}

int SetTextCharacterExtra(HDC hdc, int extra) {
    DeviceContext* dc = ContextOf(hdc);
    return dc ? std::exchange(dc->now.characterExtra, extra) : INT32_MIN;
}

BOOL SetTextJustification(HDC hdc, int extra, int spaces) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    dc->now.breakExtra = extra;
    dc->now.breakCount = spaces;
    return TRUE;
}
