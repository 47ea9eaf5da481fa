// The procedures through which lines, polygons and curves arrive.
//
// Lines that a line style's owner draws, and those with arrowheads, go back to the host, which hands over the
// lines and shapes that they consist of.
#include "TOOLPROJ/DXF/Export/Shapes.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Writer.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace {
// What of a shape can be shown with the plain colours of the drawing state.
enum class Paint { None, Filled, Framed, Both };

ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

bool IsPlain(const ViewInk& ink) {
    return ink.visible && ink.kind == kFillColor;
}

RGBColor ToRgb(const ColorSpec& color) {
    RGBColor rgb;
    host->ColorToRGB(&color, &rgb);
    return rgb;
}

bool IsSame(const RGBColor& a, const RGBColor& b) {
    return a.red == b.red && a.green == b.green && a.blue == b.blue;
}

// Arrowheads and the like are filled in the pen's colour.
const ViewInk& FillOf(int32_t kind) {
    return kind & kDrawFillWithPen ? Settings().pen : Settings().fill;
}

Paint GetPaintMode(int32_t kind) {
    const ViewSettings& settings = Settings();
    const ViewInk& fill = FillOf(kind);
    const bool isFramed = kind & kDrawFrame && IsPlain(settings.pen);
    const bool isFilled = kind & (kDrawFill | kDrawFillWithPen) && IsPlain(fill);
    if (isFramed && isFilled)
        return IsSame(ToRgb(settings.pen.color), ToRgb(fill.color)) ? Paint::Filled : Paint::Both;
    if (isFramed) return Paint::Framed;
    if (isFilled) return IsWhite(fill.color) ? Paint::Framed : Paint::Filled;
    return Paint::None;
}

// One that can be told from the paper.
bool HasColoredFill(int32_t kind) {
    return kind & (kDrawFill | kDrawFillWithPen) && IsPlain(FillOf(kind)) && !IsWhite(FillOf(kind).color);
}

bool HasWhiteLine() {
    return IsPlain(Settings().pen) && IsWhite(Settings().pen.color);
}

// On paper nothing would be seen of a coloured shape with a white line.
int32_t WithoutWhiteLine(int32_t kind) {
    return kind & kDrawFill && HasWhiteLine() && HasColoredFill(kind) ? kind & ~kDrawFrame : kind;
}

// The thinnest line has a width that the format can hold.
Fixed PenWidth(Fixed thinnest) {
    const Fixed width = (Settings().penWidth + Settings().penHeight) >> 1;
    return width == 1 ? thinnest : width;
}

void StartPolyline(bool isClosed, Fixed width, const ViewInk& ink) {
    StartDxfEntity("POLYLINE");
    PutText(6, GetDxfLineTypeName());
    PutInteger(62, GetPenColorIndex(ink.color));
    PutInteger(66, 1);
    PutInteger(70, isClosed);
    PutLength(40, width);
    PutLength(41, width);
}

bool HasVisibleLine() {
    return Settings().pen.visible && Settings().lineStyle && !HasWhiteLine();
}

// White is paper, but not where something coloured lies below: there the shape's edge shows.
bool IsWhiteOnColor(int32_t kind, const std::vector<PagePolygon>& polygons) {
    return kind & kDrawFill && IsPlain(Settings().fill) && !HasColoredFill(kind) && !HasVisibleLine() &&
           IsOnColor(polygons);
}

// What has no line shows the edge of its fill. The line may come by itself.
void WriteDxfPolyline(int32_t kind, const PagePolygon& points) {
    const Paint paint = GetPaintMode(kind);
    const bool isFilled = paint == Paint::Filled || paint == Paint::Both;
    dxfWriter.lacksFills |= isFilled && !IsWhite(FillOf(kind).color);
    if (!(kind & (kDrawFrame | kDrawFillWithPen)) && HasVisibleLine()) return;
    if (kind & kDrawFrame)
        StartPolyline(dxfWriter.isClosed, PenWidth(kFixedOne / 256), Settings().pen);
    else
        StartPolyline(dxfWriter.isClosed, kFixedOne / 8, FillOf(kind));
    for (size_t i = 0; i < points.size() && !HasFailed(); ++i) WriteDxfVertex(points[i]);
    PutText(0, "SEQEND");
}

// The format wants the corners of a solid in the order of a Z.
void WriteDxfSolid(int32_t kind, const ZVFixedPoint (&corners)[4]) {
    const int16_t color = GetPenColorIndex(FillOf(kind).color);
    StartDxfEntity("SOLID");
    PutInteger(62, color < 0 || color > 255 ? kDxfBlack : color);
    for (int32_t i = 0; i < 4; ++i) PutPagePoint(i, corners[i]);
}

struct PageCircle {
    ZVFixedPoint centre;
    Fixed radius;
};

// Of four curved quarters, as the host draws circles; also when they are turned.
std::optional<PageCircle> FindCircle(const PagePolygon& p) {
    constexpr size_t kQuarters = 4, kPoints = 4 * kQuarters;
    constexpr double kLargestError = 0.002; // of the radius
    if (p.size() != kPoints) return std::nullopt;
    const double x = (double(p[0].h) + p[8].h) / 2, y = (double(p[0].v) + p[8].v) / 2;
    const double radius = std::hypot(p[0].h - x, p[0].v - y);
    const auto isOnCircle = [&](double h, double v) {
        return std::abs(std::hypot(h - x, v - y) - radius) <= radius * kLargestError + kDxfPrecision;
    };
    for (const ZVFixedPoint* q = p.data(); q != p.data() + kPoints; q += kQuarters) {
        const auto middle = [&](Fixed ZVFixedPoint::*side) {
            return (double(q[0].*side) + 3.0 * q[1].*side + 3.0 * q[2].*side + q[3].*side) / 8;
        };
        if (!isOnCircle(q[0].h, q[0].v) || !isOnCircle(middle(&ZVFixedPoint::h), middle(&ZVFixedPoint::v)))
            return std::nullopt;
    }
    return PageCircle{{Fixed(y), Fixed(x)}, Fixed(radius)};
}

// A filled circle is a line of two half circles of half its size, so wide that it fills all.
void WriteDxfDisc(const PageCircle& circle, const ViewInk& fill) {
    const ReplacedValue dash(Settings().hasDash, 0);
    const auto side = Fixed(circle.radius / 2 * std::numbers::sqrt2 / 2); // the vertices are on the diagonal
    StartDxfEntity("POLYLINE");
    PutInteger(66, 1);
    PutInteger(62, RgbToDxfColor(ToRgb(fill.color)));
    PutInteger(70, 1);
    PutLength(40, circle.radius);
    PutLength(41, circle.radius);
    WriteDxfVertex({circle.centre.v - side, circle.centre.h - side}, kFixedOne);
    WriteDxfVertex({circle.centre.v + side, circle.centre.h + side}, kFixedOne);
    PutText(0, "SEQEND");
}

bool IsSamePlace(const ZVFixedPoint& a, const ZVFixedPoint& b) {
    return std::abs(a.v - b.v) <= kDxfPrecision && std::abs(a.h - b.h) <= kDxfPrecision;
}

// Whether clips leave the whole outline.
bool HasWholeOutline(const CaughtPath& path) {
    const std::vector<PagePolygon> lines = ShapeCatcher::Running().LinesOf(path);
    return lines.size() == path.parts.size() && std::ranges::all_of(lines, [](const PagePolygon& line) {
               return IsSamePlace(line.front(), line.back());
           });
}

bool IsConvex(const PagePolygon& p) {
    if (p.size() < 4 || !IsSamePlace(p.front(), p.back())) return false;
    bool turnsLeft = false, turnsRight = false;
    for (size_t i = 0, corners = p.size() - 1; i < corners; ++i) {
        const ZVFixedPoint from = p[i], at = p[i + 1], to = p[(i + 2) % corners];
        const double turn =
            (double(at.h) - from.h) * (double(to.v) - at.v) - (double(at.v) - from.v) * (double(to.h) - at.h);
        (turn < 0 ? turnsLeft : turnsRight) |= turn != 0;
    }
    return !turnsLeft || !turnsRight;
}

// Triangles and quadrangles whose sides have points between their corners, as curves, converted shapes and
// the faces of solids do.
bool WriteWithoutPointsOnSides(int32_t kind, PagePolygon p) {
    if (p.size() < 3) return false;
    p.push_back(p.front()); // open ones are filled, too
    PagePolygon corners;
    const auto isOnWay = [](const ZVFixedPoint& from, const ZVFixedPoint& at, const ZVFixedPoint& to) {
        const double x = double(to.h) - from.h, y = double(to.v) - from.v, length = std::hypot(x, y);
        const double aside = (double(at.h) - from.h) * y - (double(at.v) - from.v) * x;
        return std::abs(aside) <= kDxfPrecision * length;
    };
    constexpr size_t kMost = 6; // the path may begin and end within a side
    for (const ZVFixedPoint& point : p) {
        if (corners.size() > kMost) return false;
        if (!corners.empty() && IsSamePlace(corners.back(), point)) continue;
        if (corners.size() > 1 && isOnWay(corners[corners.size() - 2], corners.back(), point))
            corners.pop_back();
        corners.push_back(point);
    }
    if (corners.size() < 4) return false;
    corners.pop_back();
    if (isOnWay(corners.back(), corners[0], corners[1])) corners.erase(corners.begin());
    if (corners.size() < 3 || corners.size() > 4) return false;
    if (corners.size() == 3) // its last corner comes twice
        WriteDxfSolid(kind, {corners[2], corners[0], corners[1], corners[1]});
    else
        WriteDxfSolid(kind, {corners[0], corners[3], corners[1], corners[2]});
    return true;
}

// The points that are a solid's corners.
constexpr struct {
    size_t points, corners[4];
} kSolids[] = {{3, {1, 2, 0, 0}}, {4, {0, 3, 1, 2}}, {5, {3, 0, 2, 1}}};

// False when only its edge can be shown.
bool WriteAsSolids(int32_t kind, const PagePolygon& p, bool isCut) {
    for (const auto& [points, corners] : kSolids)
        if (points == p.size() && (points != 5 || IsSamePlace(p[0], p[4]))) {
            WriteDxfSolid(kind, {p[corners[0]], p[corners[1]], p[corners[2]], p[corners[3]]});
            return true;
        }
    if (!(isCut || kind & kDrawFillWithPen) || !IsConvex(p)) return WriteWithoutPointsOnSides(kind, p);
    // Such as an arrowhead that was cut, or a dot that was skewed.
    for (size_t i = 1; i + 2 < p.size(); i += 2) WriteDxfSolid(kind, {p[0], p[i + 2], p[i], p[i + 1]});
    return true;
}

void WriteLine(ZVFixedPoint from, ZVFixedPoint to) {
    if (dxfWriter.options.linesAsLines) {
        StartDxfEntity("LINE");
        PutText(6, GetDxfLineTypeName());
        PutInteger(62, GetPenColorIndex(Settings().pen.color));
        PutPagePoint(0, from);
        PutPagePoint(1, to);
    } else {
        StartPolyline(false, PenWidth(kFixedOne), Settings().pen); // closed, it would be drawn back again
        WriteDxfVertex(from);
        WriteDxfVertex(to);
        PutText(0, "SEQEND");
    }
}

} // namespace

bool IsWhite(const ColorSpec& color) {
    return IsSame(ToRgb(color), {0xffff, 0xffff, 0xffff});
}

ZVFixedPoint DxfPointOnPage(ZVFixedPoint point) {
    if (Settings().hasMatrix) host->TransformPoint(&point, &Settings().matrix);
    return point;
}

bool HasDxfOutline(int32_t kind) {
    return kind & kDrawFrame && IsPlain(Settings().pen) && GetPaintMode(kind) != Paint::Filled;
}

void WriteDxfVertex(const ZVFixedPoint& point, Fixed bulge) {
    StartDxfEntity("VERTEX");
    if (Settings().hasDash)
        if (const std::string lineType = GetDxfLineTypeName(); lineType != kDxfContinuous)
            PutText(6, lineType);
    PutPagePoint(0, point);
    if (bulge) PutReal(42, bulge);
    PutInteger(70, 0);
}

int32_t DxfLineProc(ZVFixedPoint from, ZVFixedPoint to) {
    if (!Settings().pen.visible || !Settings().lineStyle) return 0; // modules draw lines without looking
    const ShapeCatcher& catcher = ShapeCatcher::Running();
    if (Settings().hasArrows || Settings().lineStyle > kLastPlainLineStyle)
        return catcher.savedProcs.DrawViewLine(from, to);
    for (const PagePolygon& piece : catcher.clips.Cut({{DxfPointOnPage(from), DxfPointOnPage(to)}}, false)) {
        WriteLine(piece.front(), piece.back());
        if (!HasWhiteLine()) NoteColoredLine(piece, Settings().penWidth);
    }
    return 0;
}

// An area's line has its colour, or comes by itself.
void WriteDxfShape(int32_t kind, const CaughtPath& path) {
    const ShapeCatcher& catcher = ShapeCatcher::Running();
    const bool isCut = catcher.clips.AreThere();
    kind = WithoutWhiteLine(kind);
    const bool isFilled = GetPaintMode(kind) == Paint::Filled, isArea = isFilled || !(kind & kDrawFrame);
    const bool hasOtherLine = HasVisibleLine() && !(isFilled && kind & kDrawFrame);
    if (isCut && kind & kDrawFill && hasOtherLine && !HasWholeOutline(path)) {
        { // the fill shows where the line doesn't
            const ReplacedValue withoutLine(Settings().pen.visible, 0);
            WriteDxfShape(kDrawFill, path);
        }
        if (isArea) return;
        kind = kDrawFrame;
    }
    const std::vector<PagePolygon> polygons = isArea ? catcher.AreaOf(path) : catcher.LinesOf(path);
    if (isArea && !isFilled && !IsWhiteOnColor(kind, polygons)) return;
    if (HasColoredFill(kind)) NoteColoredArea(polygons);
    if (kind & kDrawFrame && !HasWhiteLine())
        for (const PagePolygon& polygon : polygons) NoteColoredLine(polygon, Settings().penWidth);

    if (path.isCurved && !isCut && path.parts.size() == 1 && HasColoredFill(kind))
        if (const std::optional<PageCircle> circle = FindCircle(path.parts[0])) {
            WriteDxfDisc(*circle, FillOf(kind));
            if (isFilled) return;
            kind = kDrawFrame;
        }
    if (isCut && isFilled && kind & kDrawFrame) kind = kDrawFillWithPen; // the clip's edge has no line
    const ReplacedValue closing(dxfWriter.isClosed, dxfWriter.isClosed && !isCut);
    for (const PagePolygon& polygon : polygons) {
        const bool mayBeSolid = isFilled && polygons.size() == 1; // another one may be a hole in it
        if (!mayBeSolid || !WriteAsSolids(kind, polygon, isCut)) WriteDxfPolyline(kind, polygon);
    }
}

int32_t DxfOutlineTest(int32_t) {
    const ViewSettings& settings = Settings();
    const bool isSimple = settings.lineStyle == 1 && (!settings.pen.visible || IsPlain(settings.pen)) &&
                          settings.penWidth == settings.penHeight;
    return !isSimple;
}

int32_t DxfImageProc(const PSPixelMap*, const FixedRect*, const uint8_t*, const PSPixelMap*) {
    dxfWriter.lacksPictures = true;
    return 0;
}
