// Shapes, paths and clips as elements.
#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"
#include "TOOLPROJ/Export/Frame/ZVGATE.h"
#include "TOOLPROJ/Export/Stream/Stream.h"
#include "TOOLPROJ/kits/clips/ShapeCatcher.h"

#include <array>

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int32_t kFillBits = kDrawFill | kDrawFillWithPen;
constexpr int16_t kContinuous = 3;
constexpr size_t kMostPoints = 32767; // of one element: a start and a whole number of curves

using Part = std::vector<ElementPoint>;
enum class Course { Straight, Curved };

bool IsWritten(int32_t verb) {
    return verb && !(verb & kDrawClip);
}

std::array<ElementPoint, 2> Corners(const FixedRect& rect) {
    return {ToCells(ZVFixedPoint{rect.top, rect.left}), ToCells(ZVFixedPoint{rect.bottom, rect.right})};
}

// A curve's start is the end of the one before it, and isn't repeated.
std::vector<Part> ToParts(const DrawnPath& path, Course course) {
    std::vector<Part> parts;
    for (const std::vector<PathPoint>& points : path) {
        if (!Check(!points.empty(), "numPts > 0")) continue;
        Part& part = parts.emplace_back();
        for (size_t i = 0; i < points.size(); ++i)
            if (course == Course::Straight || i == 0 || i % 4 != 0) part.push_back(ToCells(points[i]));
    }
    return parts;
}

std::vector<Part> ToParts(const std::vector<PagePolygon>& polygons) {
    std::vector<Part> parts;
    for (const PagePolygon& polygon : polygons)
        std::ranges::transform(polygon, std::back_inserter(parts.emplace_back()),
                               [](ZVFixedPoint point) { return ToCells(point); });
    return parts;
}

std::vector<PagePolygon> ToPolygons(const DrawnPath& path, Course course) {
    std::vector<PagePolygon> polygons;
    for (const std::vector<PathPoint>& points : path) {
        PagePolygon& polygon = polygons.emplace_back(points.size());
        host->ConvertDoublePoints(points.data(), int32_t(points.size()), polygon.data());
        if (course == Course::Curved) polygon = FlattenFinely(polygon);
    }
    return polygons;
}

bool IsClosed(const Part& part) {
    const ElementPoint &start = part.front(), &end = part.back();
    return std::hypot(start.x.Exact() - end.x.Exact(), start.y.Exact() - end.y.Exact()) < kSamePlace;
}

// One that is too long for an element goes in pieces, each from the end of the one before.
void WriteLine(DrawingStream& stream, const Part& part, Course course) {
    for (size_t first = 0; first == 0 || first + 1 < part.size(); first += kMostPoints - 1) {
        const auto count = int16_t(std::min(kMostPoints, part.size() - first));
        if (course == Course::Curved)
            stream.Send<C_PolyBezier>(count, &part[first], kContinuous);
        else
            stream.Send<CLine>(count, &part[first]);
    }
}

void WriteRegion(DrawingStream& stream, const Part& part, Course course) {
    if (course == Course::Straight && part.size() <= kMostPoints)
        return stream.Send<CPolygon>(int16_t(part.size()), part.data());
    stream.Send<CBeginFigure>();
    WriteLine(stream, part, course);
    stream.Send<CEndFigure>();
}

// Several parts are one figure, so that they make holes in each other.
void WriteRegions(DrawingStream& stream, const std::vector<Part>& parts, Course course) {
    const bool isCompound = parts.size() > 1;
    if (isCompound) stream.Send<CBeginFigure>();
    for (const Part& part : parts) {
        WriteRegion(stream, part, course);
        if (isCompound) stream.Send<CNewRegion>();
    }
    if (isCompound) stream.Send<CEndFigure>();
}

// Filters leave empty what lies within an even number of outlines, also where the pieces of a stroke or tight
// letters overlap.
ElementFigure FigureOf(const DrawnPath& path, Course course) {
    if (gCurrentPort().nonZeroWinding)
        if (const auto united = UniteOverlapping(ToPolygons(path, course))) return {ToParts(*united)};
    return {ToParts(path, course), course == Course::Curved};
}

void WriteFigure(DrawingStream& stream, const ElementFigure& figure) {
    WriteRegions(stream, figure.parts, figure.isCurved ? Course::Curved : Course::Straight);
}

void WritePolygon(DrawingStream& stream, int32_t verb, const DrawnPath& path, Course course) {
    if (verb & kFillBits) {
        WriteAttribute(stream, verb & ~kDrawFrame, AttributeMode::Edge);
        WriteFigure(stream, FigureOf(path, course));
    }
    if (verb & kDrawFrame) {
        WriteAttribute(stream, kDrawFrame, AttributeMode::Line);
        for (const Part& part : ToParts(path, course)) WriteLine(stream, part, course);
    }
}

void AddToClip(DrawingStream& stream, const DrawnPath& path, Course course) {
    if (!stream.isInGroupHeader) return;
    stream.clips.Add(ToPolygons(path, course), gCurrentPort().nonZeroWinding);
    if (stream.clips.Count() == 1) stream.firstClip.push_back(FigureOf(path, course));
}

// A filter knows one clip at a time: it gets what all that are open leave. One that is alone keeps its
// curves.
void OpenClip(DrawingStream& stream) {
    const bool isAlone = stream.clips.Count() == 1 && stream.firstClip.size() == 1;
    const ElementFigure opening =
        isAlone ? stream.firstClip[0] : ElementFigure{ToParts(stream.clips.Opening())};
    stream.Send<CBeginGroup>(1);
    if (!opening.parts.empty()) WriteFigure(stream, opening);
    stream.Send<CEndGroupHeader>();
    stream.Send<CCloseGroup>(1, kGroupHeader);
}

// The line may run beside the path.
void WritePath(DrawingStream& stream, int32_t verb, const DrawnPath& path, Course course) {
    if (!IsWritten(verb)) return;
    const Fixed offset = gCurrentPort().pathOffset;
    if (!offset) return WritePolygon(stream, verb, path, course);
    DrawnPath moved;
    for (const PagePolygon& polygon : ToPolygons(path, course)) {
        const PagePolygon aside = MovedAside(polygon, offset);
        host->FixedPointsToDoubles(aside.data(), moved.emplace_back(aside.size()).data(),
                                   int32_t(aside.size()));
    }
    WritePolygon(stream, verb, moved, Course::Straight);
}
} // namespace

void CExInsoFilter::ExDrawRect(int32_t verb, const FixedRect& rect) {
    if (!IsWritten(verb)) return;
    WriteAttribute(stream, verb, AttributeMode::Edge);
    stream.Send<CRectangle>(Corners(rect).data());
}

void CExInsoFilter::ExDrawRoundRect(int32_t verb, const FixedRect& rect, Fixed width, Fixed height) {
    if (!IsWritten(verb)) return;
    WriteAttribute(stream, verb, AttributeMode::Edge);
    const ElementPoint oval = ToCells(ZVFixedPoint{height, width});
    stream.Send<CRoundRectangle>(Corners(rect).data(), &oval);
}

void CExInsoFilter::ExDrawOval(int32_t verb, const FixedRect& rect) {
    if (!IsWritten(verb)) return;
    WriteAttribute(stream, verb, AttributeMode::Edge);
    const double left = ToPoints(rect.left), top = ToPoints(rect.top);
    const double width = ToPoints(rect.right) - left, height = ToPoints(rect.bottom) - top;
    if (width == height) {
        const ElementCell radius = ToCell(width / 2, ToCell(width).value / 2);
        const auto middle = [&](double side) {
            return ToCell(side + width / 2, ToCell(side).value + radius.value);
        };
        const ElementPoint centre{middle(left), middle(top)};
        return stream.Send<CCircle>(&centre, radius);
    }
    const double x = left + width / 2, y = top + height / 2;
    const ElementPoint centre = ToCells(x, y), first = ToCells(left + width, y), second = ToCells(x, top);
    stream.Send<CEllipse>(&centre, &first, &second);
}

void CExInsoFilter::ExDrawLine(ZVFixedPoint from, ZVFixedPoint to) {
    WriteAttribute(stream, kDrawFrame, AttributeMode::Line);
    const ElementPoint ends[] = {ToCells(from), ToCells(to)};
    stream.Send<CLine>(2, ends);
}

void CExInsoFilter::FPDrawPolygon(int32_t verb, const DrawnPath& path) {
    WritePath(stream, verb, path, Course::Straight);
}

void CExInsoFilter::FPDrawBezier(int32_t verb, const DrawnPath& path) {
    WritePath(stream, verb, path, Course::Curved);
}

void CExInsoFilter::FPLowDrawPolygon(int32_t verb, const DrawnPath& path) {
    if (verb & kDrawClip) return AddToClip(stream, path, Course::Straight);
    if (!IsWritten(verb)) return;
    // The edge of a polygon would close an open line.
    const std::vector<Part> parts = ToParts(path, Course::Straight);
    if (verb & kDrawFrame && !std::ranges::all_of(parts, IsClosed))
        return WritePolygon(stream, verb, path, Course::Straight);
    WriteAttribute(stream, verb, AttributeMode::Edge);
    WriteFigure(stream, verb & kDrawFrame ? ElementFigure{parts} : FigureOf(path, Course::Straight));
}

void CExInsoFilter::FPLowDrawBezier(int32_t verb, const DrawnPath& path) {
    if (verb & kDrawClip) return AddToClip(stream, path, Course::Curved);
    if (!IsWritten(verb)) return;
    WriteAttribute(stream, verb, verb & kFillBits ? AttributeMode::Edge : AttributeMode::Line);
    WriteFigure(stream, verb & kDrawFrame ? ElementFigure{ToParts(path, Course::Curved), true}
                                          : FigureOf(path, Course::Curved));
}

void CExInsoFilter::BeginGroup() {
    if (stream.clips.AreThere()) stream.Send<CCloseGroup>(1, kWholeGroup);
    stream.clips.Begin();
    if (stream.clips.Count() == 1) stream.firstClip.clear();
    stream.isInGroupHeader = true;
}

void CExInsoFilter::FlushGroup() {
    stream.isInGroupHeader = false;
    OpenClip(stream);
}

void CExInsoFilter::EndGroup() {
    stream.Send<CCloseGroup>(1, kWholeGroup);
    stream.clips.End();
    if (stream.clips.AreThere()) OpenClip(stream);
}
