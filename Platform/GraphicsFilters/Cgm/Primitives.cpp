// The elements that draw.
#include "Platform/GraphicsFilters/Cgm/Reader.h"
#include "Platform/GraphicsFilters/Support/Rasters.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "Platform/Windows/Kernel/CodePages.h"

namespace filters::cgm {
namespace {
using CloseType = std::optional<int16_t>;

// ---- Lines and areas

Style LineStyle(const Reader& reader) {
    return {.pen = reader.PenOf(reader.state.line)};
}

// Without a hatch or pattern, which DrawTexture draws.
Style AreaStyle(Reader& reader) {
    const State& state = reader.state;
    const StreamColour colour = reader.Resolved(state.fillColour);
    const int interior = state.interiorStyle;
    Style style;
    if (interior > kInteriorEmpty)
        reader.writer.session.NoteLoss("gradients and geometric patterns have one color");
    if (interior == kInteriorSolid || interior > kInteriorEmpty ||
        (interior == kInteriorPattern && !state.patterns.contains(state.patternIndex)))
        style.fill = {colour};
    if (state.edgeIsVisible)
        style.pen = reader.PenOf(state.edge);
    else if (interior == kInteriorHollow)
        style.pen = {colour};
    return style;
}

// Lines go on from each other until a new region begins; a closed shape is a region of its own. False when no
// figure is open.
bool AddToFigure(Reader& reader, const Path& path) {
    if (!reader.figure) return false;
    std::vector<Contour>& regions = reader.figure->contours;
    for (const Contour& piece : path.contours) {
        if (piece.isClosed || std::exchange(reader.startsRegion, false) || regions.empty() ||
            regions.back().isClosed) {
            regions.push_back(piece);
            continue;
        }
        Contour& region = regions.back();
        if (region.points.back() != piece.points.front()) region.LineTo(piece.points.front());
        region.points.insert(region.points.end(), piece.points.begin() + 1, piece.points.end());
        region.isCurved |= piece.isCurved;
    }
    return true;
}

void DrawLines(Reader& reader, const Path& path) {
    if (!AddToFigure(reader, path)) reader.writer.Draw(path, LineStyle(reader));
}

// `draw` gets the style, when the shape is to be drawn by itself.
template <class Draw> void DrawArea(Reader& reader, const Path& outline, Draw draw) {
    if (AddToFigure(reader, outline)) return;
    DrawTexture(reader, outline);
    if (const Style style = AreaStyle(reader); style.fill || style.pen) draw(style);
}

void DrawArea(Reader& reader, const Path& outline) {
    DrawArea(reader, outline, [&](const Style& style) { reader.writer.Draw(outline, style); });
}

void BeginFigure(Reader& reader) {
    if (!reader.figure) reader.figure.emplace();
}

void EndFigure(Reader& reader) {
    Path figure = std::exchange(reader.figure, std::nullopt).value_or(Path());
    for (Contour& region : figure.contours) region.Close();
    DrawArea(reader, figure);
}

// Clear text may give each point from the one before.
template <bool kAreSteps> std::vector<Point> Points(Reader& reader) {
    std::vector<Point> points;
    while (reader.in.HasMore())
        points.push_back(kAreSteps && !points.empty() ? points.back() + reader.PageVector()
                                                      : reader.PagePoint());
    return points;
}

template <bool kAreSteps> void Polyline(Reader& reader) {
    DrawLines(reader, Path::Through(Points<kAreSteps>(reader), false));
}

template <bool kAreSteps> void DisjointPolyline(Reader& reader) {
    const std::vector<Point> points = Points<kAreSteps>(reader);
    Path lines;
    for (size_t i = 0; i + 1 < points.size(); i += 2) {
        lines.MoveTo(points[i]);
        lines.LineTo(points[i + 1]);
    }
    DrawLines(reader, lines);
}

template <bool kAreSteps> void Polygon(Reader& reader) {
    DrawArea(reader, Path::Through(Points<kAreSteps>(reader), true));
}

template <bool kAreSteps> void PolygonSet(Reader& reader) {
    std::vector<Writer::FlaggedPoint> points;
    Path outline;
    for (bool starts = true; reader.in.HasMore();) {
        const Point point =
            kAreSteps && !points.empty() ? points.back().point + reader.PageVector() : reader.PagePoint();
        auto flag = int16_t(reader.in.Choice({"INVIS", "VIS", "CLOSEINVIS", "CLOSEVIS"}) & kCloseVisible);
        if (!reader.in.HasMore()) flag |= kCloseInvisible;
        points.push_back({point, flag});
        starts ? outline.MoveTo(point) : outline.LineTo(point);
        starts = flag >= kCloseInvisible;
        if (starts) outline.Close();
    }
    DrawArea(reader, outline, [&](const Style& style) {
        // A hollow one shows all its boundary.
        if (!style.fill && !reader.state.edgeIsVisible) return reader.writer.Draw(outline, style);
        reader.writer.DrawPolygonSet(points, style);
    });
}

void PolyBezier(Reader& reader) {
    const bool areJoined = reader.Index() == 2;
    const std::vector<Point> points = Points<false>(reader);
    Path curves;
    for (size_t i = 0; i + 3 < points.size(); i += areJoined ? 3 : 4) {
        if (i == 0 || curves.End() != points[i]) curves.MoveTo(points[i]);
        curves.CurveTo(points[i + 1], points[i + 2], points[i + 3]);
    }
    DrawLines(reader, curves);
}

void Rectangle(Reader& reader) {
    Box box;
    box.Include(reader.PagePoint());
    box.Include(reader.PagePoint());
    DrawArea(reader, Path::Of(box));
}

// Dots, plus signs, asterisks, circles and crosses.
template <bool kAreSteps> void Markers(Reader& reader) {
    constexpr double kNominalShare = 0.01, kLineWidth = 0.5;
    const Line& marker = reader.state.marker;
    const double radius = reader.Points(marker.width, kNominalShare) / 2,
                 slant = radius * std::numbers::sqrt2 / 2;
    const StreamColour colour = reader.Resolved(marker.colour);
    const Style style{.pen = Pen{colour, kLineWidth}};
    std::vector<Point> arms;
    if (marker.type != 5) arms.insert(arms.end(), {{radius, 0}, {0, radius}});
    if (marker.type != 2) arms.insert(arms.end(), {{slant, slant}, {slant, -slant}});
    for (const Point point : Points<kAreSteps>(reader)) {
        Path lines;
        for (const Point arm : arms) {
            lines.MoveTo(point - arm);
            lines.LineTo(point + arm);
        }
        if (marker.type == 1)
            reader.writer.Draw(Ellipse{point, {kLineWidth, 0}, {0, kLineWidth}}, {.fill = Paint{colour}});
        else if (marker.type == 4)
            reader.writer.Draw(Ellipse{point, {radius, 0}, {0, radius}}, style);
        else
            reader.writer.Draw(lines, style);
    }
}

// ---- Circles, ellipses and their arcs

void DrawEllipse(Reader& reader, const Ellipse& ellipse) {
    DrawArea(reader, Path::Of(ellipse), [&](const Style& style) { reader.writer.Draw(ellipse, style); });
}

// Between two directions; all round when they are the same.
void DrawArc(Reader& reader, const Ellipse& ellipse, Point start, Point end, bool isClosed) {
    const CloseType closeType = isClosed ? CloseType(reader.in.Choice({"PIE", "CHORD"}) != 0) : std::nullopt;
    const double from = ellipse.AngleOf(start), turned = ellipse.AngleOf(end) - from;
    const double sweep = turned > 0 ? turned : turned + kTurn;
    Path outline;
    outline.ArcTo(ellipse, from, sweep);
    const auto draw = [&](const Style& style) {
        reader.writer.DrawArc(ellipse, from, sweep, closeType, style);
    };
    if (closeType == kClosePie) outline.LineTo(ellipse.centre);
    if (closeType) {
        outline.Close();
        DrawArea(reader, outline, draw);
    } else if (!AddToFigure(reader, outline)) {
        draw(LineStyle(reader));
    }
}

// It turns from the file's x axis towards its y axis, or the other way.
Ellipse CircleOf(const Reader& reader, Point centre, double radius, bool isReversed = false) {
    return {centre, reader.Turned({radius, 0}), reader.Turned({0, isReversed ? -radius : radius})};
}

Ellipse ReadEllipse(Reader& reader) {
    const Point centre = reader.PagePoint(), first = reader.PagePoint();
    return {centre, first - centre, reader.PagePoint() - centre};
}

void Circle(Reader& reader) {
    const Point centre = reader.PagePoint();
    DrawEllipse(reader, CircleOf(reader, centre, reader.Vdc()));
}

template <bool kIsClosed> void ArcThroughPoints(Reader& reader) {
    const Point start = reader.PagePoint(), through = reader.PagePoint(), end = reader.PagePoint();
    const Point a = through - start, b = end - start;
    const double twice = 2 * a.Across(b);
    if (std::abs(twice) < 1e-6) return DrawLines(reader, Path::Through({start, through, end}, false));
    const Point centre =
        start + Point{b.y * a.Along(a) - a.y * b.Along(b), a.x * b.Along(b) - b.x * a.Along(a)} * (1 / twice);
    const double radius = (start - centre).Length();
    DrawArc(reader, {centre, {radius, 0}, {0, std::copysign(radius, twice)}}, start - centre, end - centre,
            kIsClosed);
}

template <bool kIsClosed, bool kIsReversed = false> void ArcAroundCentre(Reader& reader) {
    const Point centre = reader.PagePoint(), start = reader.PageVector(), end = reader.PageVector();
    DrawArc(reader, CircleOf(reader, centre, std::abs(reader.Vdc()), kIsReversed), start, end, kIsClosed);
}

template <bool kIsClosed> void EllipticalArc(Reader& reader) {
    const Ellipse ellipse = ReadEllipse(reader);
    const Point start = reader.PageVector(), end = reader.PageVector();
    DrawArc(reader, ellipse, start, end, kIsClosed);
}

// ---- Text and pictures

// Heights are those of capitals; this is their share of a font's size.
double CapitalsOf(const Face& face) {
    return face.family.starts_with("Times") ? 0.662 : face.family.starts_with("Courier") ? 0.562 : 0.718;
}

double CharacterHeight(const Reader& reader) {
    return reader.state.characterHeight != 0 ? reader.Points(reader.state.characterHeight)
                                             : reader.LongerSide() / 100;
}

// The installed font with the signs of another one, for which letters stand; null for fonts of letters.
const gdi::NamedFont* SignsLike(const std::string& font) {
    const gdi::NamedFont* const signs = gdi::FindNamedFont(IsZapfDingbats(font) ? "D050000L" : font);
    return signs && signs->signs ? signs : nullptr;
}

std::u16string SignsOf(const std::string& codes) {
    std::u16string signs;
    for (const char code : codes)
        signs += code == ' ' ? u' ' : char16_t(gdi::Signs::kFirstCharacter + uint8_t(code));
    return signs;
}

// In a symbol font letters stand for Greek ones and signs. Today's programs write UTF-8, whatever the file
// says.
std::u16string CharactersOf(const std::string& bytes, bool areSymbols, bool areSigns) {
    const bool isAscii = std::ranges::all_of(bytes, [](char c) { return uint8_t(c) < 0x80; });
    const bool isUnicode = IsUTF8(bytes) && !((areSymbols || areSigns) && isAscii);
    const std::u16string decoded = isUnicode    ? FromUTF8(bytes)
                                   : areSigns   ? SignsOf(bytes)
                                   : areSymbols ? gdi::Decode(bytes, SYMBOL_CHARSET)
                                                : ToUnicode(bytes);
    std::u16string characters;
    for (const char16_t character : decoded) characters += PlainCharacters(character);
    return characters;
}

void AppendText(Reader& reader) {
    const State& state = reader.state;
    const bool isFinal = reader.in.Choice({"NOTFINAL", "FINAL"}) == 1;
    const size_t number = size_t(state.fontIndex) - 1;
    const std::string font = number < state.fonts.size() ? state.fonts[number] : "Helvetica";
    const gdi::NamedFont* const signs = SignsLike(font);
    const std::u16string characters = CharactersOf(reader.in.String(), IsSymbolFont(font), signs);
    if (!reader.text) return;
    const auto [face, isSubstitute, isNamesake] = reader.writer.faces.Choose(signs ? signs->face : font);
    if (isSubstitute) reader.writer.session.NoteReplacedFont(font, face.family);
    const double capitals = CapitalsOf(face);
    reader.text->spans.push_back(
        {characters, face, CharacterHeight(reader) / capitals, reader.Resolved(state.textColour),
         state.expansion * state.base.Length() / state.up.Length(), state.spacing * capitals});
    if (isFinal) reader.EndText();
}

void BeginText(Reader& reader, double width) {
    constexpr double kBaseLineBelow[] = {0, 1.25, 1, 0.5, 0, -0.3}; // for each alignment, in heights
    const State& state = reader.state;
    reader.EndText();
    reader.textWidth = width;
    const Point up = reader.Turned(state.up);
    const size_t vertical =
        size_t(state.verticalAlignment) < std::size(kBaseLineBelow) ? size_t(state.verticalAlignment) : 0;
    const Point origin =
        reader.PagePoint() - up * (kBaseLineBelow[vertical] * CharacterHeight(reader) / up.Length());
    const int horizontal = state.horizontalAlignment;
    reader.text = {origin,
                   {},
                   reader.Turned(state.base),
                   up,
                   horizontal == Text::kCentre || horizontal == Text::kRight ? Text::Horizontal(horizontal)
                                                                             : Text::kLeft};
    AppendText(reader);
}

void CellArray(Reader& reader) {
    const Point corner = reader.PagePoint(), opposite = reader.PagePoint(), rowEnd = reader.PagePoint();
    const Cells cells = reader.ReadCells(true);
    reader.writer.Draw(WithSharpPixels({cells.columns,
                                        cells.rows,
                                        24,
                                        {},
                                        corner,
                                        rowEnd,
                                        corner + opposite - rowEnd,
                                        [&](int32_t row, uint8_t* pixels) {
                                            const size_t columns = size_t(cells.columns);
                                            std::memcpy(pixels, &cells.colours[size_t(row) * columns],
                                                        columns * 3);
                                        }}));
}

void LeaveOut(Reader& reader) {
    reader.writer.session.NoteLoss("rare kinds of shapes are left out");
}

constexpr Element kElements[] = {
    {0x008, "BEGFIGURE", BeginFigure},
    {0x009, "ENDFIGURE", EndFigure},
    {0x30A, "NEWREGION", [](Reader& r) { r.startsRegion = true; }},
    {0x401, "LINE", Polyline<false>},
    {0, "INCRLINE", Polyline<true>},
    {0x402, "DISJTLINE", DisjointPolyline<false>},
    {0, "INCRDISJTLINE", DisjointPolyline<true>},
    {0x403, "MARKER", Markers<false>},
    {0, "INCRMARKER", Markers<true>},
    {0x404, "TEXT", [](Reader& r) { BeginText(r, INFINITY); }},
    {0x405, "RESTRTEXT", [](Reader& r) { BeginText(r, r.Points(r.VdcPoint().x)); }},
    {0x406, "APNDTEXT", AppendText},
    {0x407, "POLYGON", Polygon<false>},
    {0, "INCRPOLYGON", Polygon<true>},
    {0x408, "POLYGONSET", PolygonSet<false>},
    {0, "INCRPOLYGONSET", PolygonSet<true>},
    {0x409, "CELLARRAY", CellArray},
    {0x40A, "GDP", LeaveOut},
    {0x40B, "RECT", Rectangle},
    {0x40C, "CIRCLE", Circle},
    {0x40D, "ARC3PT", ArcThroughPoints<false>},
    {0x40E, "ARC3PTCLOSE", ArcThroughPoints<true>},
    {0x40F, "ARCCTR", ArcAroundCentre<false>},
    {0x410, "ARCCTRCLOSE", ArcAroundCentre<true>},
    {0x411, "ELLIPSE", [](Reader& r) { DrawEllipse(r, ReadEllipse(r)); }},
    {0x412, "ELLIPARC", EllipticalArc<false>},
    {0x413, "ELLIPARCCLOSE", EllipticalArc<true>},
    {0x414, "ARCCTRREV", ArcAroundCentre<false, true>},
    {0x415, "CONNEDGE", [](Reader&) {}}, // the pieces of a figure are joined in any case
    {0x416, "HYPERBARC", LeaveOut},
    {0x417, "PARABARC", LeaveOut},
    {0x418, "NUB", LeaveOut},
    {0x419, "NURB", LeaveOut},
    {0x41A, "POLYBEZIER", PolyBezier},
    {0x41B, "SYMBOL", LeaveOut},
    {0x41C, "BITONALTILE", LeaveOut},
    {0x41D, "TILE", LeaveOut},
};
} // namespace

const std::span<const Element> kPrimitives = kElements;

} // namespace filters::cgm
