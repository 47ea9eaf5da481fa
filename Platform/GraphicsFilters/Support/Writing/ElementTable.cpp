// The entries for writing, and the table of the elements that our filters have a use for. Colours always come
// as ElementColour: in the plain direct mode those of gradients aren't sent.
#include "Platform/GraphicsFilters/Support/Writing/Collector.h"

#include <cstdlib>
#include <exception>
#include <iterator>
#include <new>
#include <sstream>

namespace filters::writing {
namespace {
using enum Element;
using Table = std::array<FARPROC, kElementCount>;
using Points = const ElementPoint*;
constexpr int16_t kCantOpen = 1, kCantWrite = -34;

template <class Action, class Procedure> struct Entry;
template <class Action, class Result, class... Arguments> struct Entry<Action, Result(void*, Arguments...)> {
    static Result Call(void* context, Arguments... arguments) {
        Collector& collector = *static_cast<Collector*>(context);
        try {
            return Result(Action()(collector, arguments...));
        } catch (const std::exception&) { // no memory
            collector.hasFailed = true;
            return Result(kCantWrite);
        }
    }
};

template <Element kElement, class Action> void On(Table& table, Action) {
    table[size_t(kElement)] =
        reinterpret_cast<FARPROC>(Entry<Action, typename ElementCall<kElement>::Procedure>::Call);
}

Point ToPoint(const ElementPoint& point) {
    return {point.x.Exact(), point.y.Exact()};
}

Box ToBox(Points corners) {
    Box box;
    box.Include(ToPoint(corners[0]));
    box.Include(ToPoint(corners[1]));
    return box;
}

Contour ToContour(int16_t count, Points points, bool isCurved) {
    Contour contour;
    if (count < 1) return contour;
    contour.points.reserve(size_t(isCurved ? count : 3 * count + 1));
    contour.points.push_back(ToPoint(points[0]));
    for (int i = 1; !isCurved && i < count; ++i) contour.LineTo(ToPoint(points[i]));
    for (int i = 1; isCurved && i + 2 < count; i += 3)
        contour.CurveTo(ToPoint(points[i]), ToPoint(points[i + 1]), ToPoint(points[i + 2]));
    return contour;
}

Path RoundRectangle(const Box& box, Point oval) {
    const double x = std::min(std::abs(oval.x), box.Width()) / 2,
                 y = std::min(std::abs(oval.y), box.Height()) / 2;
    const Point centres[] = {{box.right - x, box.bottom - y},
                             {box.left + x, box.bottom - y},
                             {box.left + x, box.top + y},
                             {box.right - x, box.top + y}};
    Path path;
    for (int i = 0; i < 4; ++i) path.ArcTo({centres[i], {x, 0}, {0, y}}, i * kTurn / 4, kTurn / 4);
    path.Close();
    return path;
}

// Goes on to the next colour of a list.
Colour TakeColour(ElementColours& words) {
    const bool isCmyk = words[0] == kCmykModel;
    const int32_t* const c = words + offsetof(ElementColour, components) / sizeof(int32_t);
    words = c + (isCmyk ? 4 : 3);
    return isCmyk ? Colour::OfCmyk(c[0], c[1], c[2], c[3]) : Colour::OfRgb(c[0], c[1], c[2]);
}

// The host draws gradients as bands. One that comes as an element is filled plainly.
Colour MeanOf(ElementColours colours, int count) {
    int sums[3] = {};
    for (int i = 0; i < count; ++i) {
        const Colour colour = TakeColour(colours);
        for (size_t plane = 0; plane < 3; ++plane) sums[plane] += colour.rgb[plane];
    }
    return count > 0 ? Colour::OfRgb(sums[0] / count, sums[1] / count, sums[2] / count) : Colour();
}

Point DirectionOf(const ElementPoint& vector, Point usual) {
    const double length = ToPoint(vector).Length();
    return length > 0 ? ToPoint(vector) * (1 / length) : usual;
}

void TakePenDetails(Collector& c, const char* text) {
    std::istringstream details(text);
    details >> c.line.miterLimit;
    c.line.lengths.assign(std::istream_iterator<double>(details), {});
    c.edge.miterLimit = c.line.miterLimit;
    c.edge.lengths = c.line.lengths;
}

void AddFrame(Table& t) {
    On<COpenOutputFile>(t,
                        [](Collector& c, const char* path, const char*, int32_t, int32_t,
                           const OutputBinding* binding) { return c.Open(path, *binding) ? 0 : kCantOpen; });
    On<CCloseOutputFile>(t, [](Collector& c) { return c.Close() && !c.hasFailed ? 0 : kCantWrite; });
    On<CCloseContext>(t, [](Collector& c) { delete &c; });
    On<CInquireError>(
        t, [](Collector& c, int32_t, int32_t* count, int16_t* code) { *count = *code = c.hasFailed; });
    On<CInquireColourCapability>(
        t, [](Collector&, uint16_t, uint16_t, int16_t* mode) { *mode = kDirectColoursWithCmyk; });
    On<CMetafileDescription>(t,
                             [](Collector& c, const char* text) { c.sheet.creator = PrintableAscii(text); });
    On<CBeginPicture>(t, [](Collector& c, const char* name) { c.sheet.title = name; });
    On<CEscape>(t, [](Collector& c, int32_t number, int32_t, const char* text) {
        if (number == kEscapeFormatVersion) c.sheet.formatVersion = std::atoi(text);
        if (number == kEscapePenDetails) TakePenDetails(c, text);
        if (number == kEscapePreview) c.sheet.hasPreview = std::atoi(text) != 0;
    });
    On<CVdcExtent>(t, [](Collector& c, Points corners) {
        c.sheet.width = ToBox(corners).Width();
        c.sheet.height = ToBox(corners).Height();
    });
    On<CBeginPictureBody>(t, [](Collector& c) { c.BeginBody(); });
    On<CEndPicture>(t, [](Collector& c) { c.EndPicture(); });
    On<CBeginLayer>(t, [](Collector& c, int16_t number, const void* name) {
        c.BeginLayer(number, static_cast<const char*>(name));
    });
    On<CEndLayer>(t, [](Collector& c) { c.EndLayer(); });
    On<CBeginGroup>(t, [](Collector& c, int16_t) { c.BeginClip(); });
    On<CCloseGroup>(
        t, [](Collector& c, int16_t, int16_t part) { part == kGroupHeader ? c.SetClip() : c.EndClip(); });
}

void AddShapes(Table& t) {
    On<CLine>(t,
              [](Collector& c, int16_t count, Points points) { c.AddLine(ToContour(count, points, false)); });
    On<C_PolyBezier>(t, [](Collector& c, int16_t count, Points points, int16_t) {
        c.AddLine(ToContour(count, points, true));
    });
    On<CPolygon>(t, [](Collector& c, int16_t count, Points points) {
        if (count < 2) return;
        Path path;
        path.contours.push_back(ToContour(count, points, false));
        path.Close();
        c.AddArea(std::move(path));
    });
    On<CRectangle>(t, [](Collector& c, Points corners) { c.AddArea(Path::Of(ToBox(corners))); });
    On<CRoundRectangle>(t, [](Collector& c, Points corners, Points oval) {
        c.AddArea(RoundRectangle(ToBox(corners), ToPoint(*oval)));
    });
    On<CCircle>(t, [](Collector& c, Points centre, ElementCell radius) {
        c.AddArea(Path::Of(Ellipse{ToPoint(*centre), {radius.Exact(), 0}, {0, radius.Exact()}}));
    });
    On<CEllipse>(t, [](Collector& c, Points centre, Points first, Points second) {
        const Point middle = ToPoint(*centre);
        c.AddArea(Path::Of(Ellipse{middle, ToPoint(*first) - middle, ToPoint(*second) - middle}));
    });
    On<CBeginFigure>(t, [](Collector& c) { c.BeginFigure(); });
    On<CEndFigure>(t, [](Collector& c) { c.EndFigure(); });
    On<CNewRegion>(t, [](Collector& c) { c.EndRegion(); });

    On<CBeginCellArray>(t, [](Collector& c, Points corners, const CellCounts* all, auto...) {
        c.picture = {ToBox(corners), all->width, all->rows, {}};
        c.picture.pixels.reserve(size_t(all->width) * size_t(all->rows) * 3);
    });
    On<CCellArray>(t, [](Collector& c, Points, const CellCounts* band, int16_t, int32_t, const uint8_t* row) {
        for (int32_t i = 0; i < band->rows; ++i, row += PaddedRowBytes(band->width))
            c.picture.pixels.insert(c.picture.pixels.end(), row, row + ptrdiff_t(band->width) * 3);
    });
    On<CEndCellArray>(t, [](Collector& c) { c.AddPicture(); });
}

void AddAttributes(Table& t) {
    On<CLineType>(t, [](Collector& c, int32_t type) { c.line.type = type; });
    On<CLineWidth>(t, [](Collector& c, ElementCell width) { c.line.width = width.Exact(); });
    On<CLineColour>(t, [](Collector& c, ElementColours colour) {
        c.line.colour = TakeColour(colour);
        c.figureIsLine = true;
    });
    On<CLineCap>(t, [](Collector& c, int16_t cap) { c.line.cap = std::clamp<int>(cap, 0, 2); });
    On<CLineJoin>(t, [](Collector& c, int16_t join) { c.line.join = std::clamp<int>(join, 0, 2); });
    On<CEdgeType>(t, [](Collector& c, int32_t type) { c.edge.type = type; });
    On<CEdgeWidth>(t, [](Collector& c, ElementCell width) { c.edge.width = width.Exact(); });
    On<CEdgeColour>(t, [](Collector& c, ElementColours colour) { c.edge.colour = TakeColour(colour); });
    On<CEdgeJoin>(t, [](Collector& c, int16_t join) { c.edge.join = std::clamp<int>(join, 0, 2); });
    On<CEdgeVisibility>(t, [](Collector& c, int16_t isVisible) { c.hasEdge = isVisible; });
    On<CInteriorStyle>(t, [](Collector& c, int16_t style) {
        c.hasInterior = style != CEMPTY;
        c.figureIsLine = false;
    });
    On<CFillColour>(t, [](Collector& c, ElementColours colour) { c.interior = TakeColour(colour); });
    On<CInterpolatedInterior>(t, [](Collector& c, Points, ElementColours colours, int32_t countAndStyle) {
        c.interior = MeanOf(colours, countAndStyle & 0xFFFF);
    });
    On<CGradientStages>(t, [](Collector& c, int32_t, int16_t count, const double*, ElementColours colours) {
        c.interior = MeanOf(colours, count + 1);
    });
}

void AddText(Table& t) {
    On<CText>(
        t, [](Collector& c, Points start, int16_t, const char* text) { c.AddText(ToPoint(*start), text); });
    On<CFontName>(t, [](Collector& c, const ElementFontName* font) {
        c.SetFont({font->name, size_t(font->length)});
    });
    On<CCharacterHeight>(t,
                         [](Collector& c, double height) { c.text.size = height / kCharacterHeightFactor; });
    On<CCharacterExpansionFactor>(t, [](Collector& c, double factor) { c.text.expansion = factor; });
    On<CCharacterSpacing>(t, [](Collector& c, double spacing) { c.spacingByHeight = spacing; });
    On<CCharacterOrientation>(t, [](Collector& c, Points vectors) {
        c.text.up = DirectionOf(vectors[0], {0, -1});
        c.text.base = DirectionOf(vectors[1], {1, 0});
    });
    On<CTextColour>(t, [](Collector& c, ElementColours colour) { c.text.colour = TakeColour(colour); });
    On<CTextUnderline>(t, [](Collector& c, int16_t isOn, auto...) { c.isUnderlined = isOn; });
    On<CTextShadow>(t, [](Collector& c, int16_t isOn, auto...) { c.hasShadow = isOn; });
    On<CTextOutline>(t, [](Collector& c, int16_t isOn, auto...) { c.text.isOutlined = isOn; });
}

Table MakeTable() {
    Table table{};
    for (const auto add : {AddFrame, AddShapes, AddAttributes, AddText}) add(table);
    return table;
}
} // namespace
} // namespace filters::writing

extern "C" void* C_OpenCGI(HMODULE) {
    return new (std::nothrow) filters::writing::Collector;
}

extern "C" const FARPROC* C_GetGDSFAddr(void*) {
    static const auto table = filters::writing::MakeTable();
    return table.data();
}
