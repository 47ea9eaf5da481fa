// The procedures through which lines, polygons and curves arrive.
//
// Lines that a line style's owner draws, and those with arrowheads, go back to the host, which hands the
// lines and shapes that they consist of to the other procedures.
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
constexpr uint32_t kLastPlainLineStyle = 25; // above it are the codes of modules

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
    PutText(0, "POLYLINE");
    PutText(8, dxfWriter.layerName);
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

FixedRect PlaceOnPage(const std::vector<PagePolygon>& parts) {
    FixedRect place{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const PagePolygon& part : parts)
        for (const ZVFixedPoint& point : part) {
            const auto [v, h] = DxfPointOnPage(point);
            place = {std::min(place.top, v), std::min(place.left, h), std::max(place.bottom, v),
                     std::max(place.right, h)};
        }
    return place;
}

// White is paper, but not where something coloured lies below: there the shape's edge shows. Keeps where
// coloured ones lie.
bool IsWhiteOnColor(int32_t kind, const std::vector<PagePolygon>& parts) {
    const bool isColored = HasColoredFill(kind),
               isWhite = kind & kDrawFill && IsPlain(Settings().fill) && !isColored;
    if (!isColored && (!isWhite || HasVisibleLine())) return false;
    const FixedRect place = PlaceOnPage(parts);
    if (isColored) dxfWriter.coloredPlaces.push_back(place);
    return isWhite && std::ranges::any_of(dxfWriter.coloredPlaces, [&](const FixedRect& below) {
               return below.left < place.right && place.left < below.right && below.top < place.bottom &&
                      place.top < below.bottom;
           });
}

// What has no line shows the edge of its fill. The line may come by itself.
void WriteDxfPolyline(int32_t kind, const ZVFixedPoint* points, int32_t count) {
    const Paint paint = GetPaintMode(kind);
    const bool isFilled = paint == Paint::Filled || paint == Paint::Both;
    dxfWriter.lacksFills |= isFilled && !IsWhite(FillOf(kind).color);
    if (!(kind & (kDrawFrame | kDrawFillWithPen)) && HasVisibleLine()) return;
    if (kind & kDrawFrame)
        StartPolyline(dxfWriter.isClosed, PenWidth(kFixedOne / 256), Settings().pen);
    else
        StartPolyline(dxfWriter.isClosed, kFixedOne / 8, FillOf(kind));
    for (int32_t i = 0; i < count && !HasFailed(); ++i) WriteDxfVertex(points[i]);
    PutText(0, "SEQEND");
}

// The format wants the corners of a solid in the order of a Z.
void WriteDxfSolid(int32_t kind, const ZVFixedPoint (&corners)[4]) {
    const int16_t color = GetPenColorIndex(FillOf(kind).color);
    PutText(0, "SOLID");
    PutText(8, dxfWriter.layerName);
    PutInteger(62, color < 0 || color > 255 ? kDxfBlack : color);
    for (int32_t i = 0; i < 4; ++i) PutPagePoint(i, DxfPointOnPage(corners[i]));
}

struct PageCircle {
    ZVFixedPoint centre;
    Fixed radius;
};

// Of four curved quarters, as the host draws circles; also when they are turned.
std::optional<PageCircle> FindCircle(const PathPoint* points, int32_t count) {
    constexpr int32_t kQuarters = 4, kPoints = 4 * kQuarters;
    constexpr double kLargestError = 0.002; // of the radius
    if (count != kPoints || Settings().pathOffset) return std::nullopt;
    ZVFixedPoint p[kPoints];
    host->ConvertDoublePoints(points, count, p);
    std::ranges::transform(p, p, DxfPointOnPage);
    const double x = (double(p[0].h) + p[8].h) / 2, y = (double(p[0].v) + p[8].v) / 2;
    const double radius = std::hypot(p[0].h - x, p[0].v - y);
    const auto isOnCircle = [&](double h, double v) {
        return std::abs(std::hypot(h - x, v - y) - radius) <= radius * kLargestError + kDxfPrecision;
    };
    for (const ZVFixedPoint* q = p; q != std::end(p); q += kQuarters) {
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
    const ReplacedValue matrix(Settings().hasMatrix, 0);
    const ReplacedValue dash(Settings().hasDash, 0);
    const auto side = Fixed(circle.radius / 2 * std::numbers::sqrt2 / 2); // the vertices are on the diagonal
    PutText(0, "POLYLINE");
    PutText(8, dxfWriter.layerName);
    PutInteger(66, 1);
    PutInteger(62, RgbToDxfColor(ToRgb(fill.color)));
    PutInteger(70, 1);
    PutLength(40, circle.radius);
    PutLength(41, circle.radius);
    WriteDxfVertex({circle.centre.v - side, circle.centre.h - side}, kFixedOne);
    WriteDxfVertex({circle.centre.v + side, circle.centre.h + side}, kFixedOne);
    PutText(0, "SEQEND");
}

// The points as the host's fixed ones, moved beside the path where the line runs there.
std::vector<ZVFixedPoint> ToFixedPoints(const PathPoint* points, int32_t count) {
    std::vector<ZVFixedPoint> result(size_t(std::max(count, 0)));
    host->ConvertDoublePoints(points, count, result.data());
    if (!Settings().pathOffset) return result;
    const Block<PointList> moved = host->OffsetPolyline(result.data(), count, Settings().pathOffset);
    if (!moved) {
        Fail(kOutOfMemory);
        return {};
    }
    result.assign(moved->points, moved->points + moved->count);
    host->DisposeBlock(moved);
    return result;
}

bool IsSamePlace(const ZVFixedPoint& a, const ZVFixedPoint& b) {
    return std::abs(a.v - b.v) <= kDxfPrecision && std::abs(a.h - b.h) <= kDxfPrecision;
}

bool IsLineEnd(int32_t kind) {
    return kind & kDrawFillWithPen;
}

bool IsConvex(const std::vector<ZVFixedPoint>& p) {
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

void WriteConvexSolids(int32_t kind, const std::vector<ZVFixedPoint>& p) {
    for (size_t i = 1; i + 2 < p.size(); i += 2) WriteDxfSolid(kind, {p[0], p[i + 2], p[i], p[i + 1]});
}

// Triangles and quadrangles whose sides have points between their corners, as converted shapes and the faces
// of solids do.
bool WriteAsSolid(int32_t kind, const std::vector<ZVFixedPoint>& p) {
    std::vector<ZVFixedPoint> corners;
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
    if (corners.size() < 4 || !IsSamePlace(corners.front(), corners.back())) return false;
    corners.pop_back();
    if (isOnWay(corners.back(), corners[0], corners[1])) corners.erase(corners.begin());
    if (corners.size() < 3 || corners.size() > 4) return false;
    WriteDxfSolid(kind, {corners[0], corners.back(), corners[1], corners[2]});
    return true;
}

// What shows of a fill.
enum class Fill { Nothing, Edge, Solid };

// A part that isn't alone may be a hole in another, which a solid would cover.
void WritePolygon(int32_t kind, Fill fill, bool isAlone, const std::vector<ZVFixedPoint>& p) {
    const auto count = int32_t(p.size());
    const bool isSolid = fill == Fill::Solid && isAlone;
    if (isSolid && count == 3)
        WriteDxfSolid(kind, {p[1], p[2], p[0], p[0]});
    else if (isSolid && count == 4)
        WriteDxfSolid(kind, {p[0], p[3], p[1], p[2]});
    else if (isSolid && count == 5 && IsSamePlace(p[0], p[4]))
        WriteDxfSolid(kind, {p[3], p[0], p[2], p[1]});
    else if (isSolid && (dxfWriter.clips.AreThere() || IsLineEnd(kind)) && IsConvex(p))
        WriteConvexSolids(kind, p); // such as an arrowhead that was cut
    else if ((kind & kDrawFrame || fill != Fill::Nothing) && !(isSolid && WriteAsSolid(kind, p)))
        WriteDxfPolyline(kind, p.data(), count);
}

// Curves that are straight are triangles and quadrangles, with both ends of each side.
void WriteCurve(int32_t kind, Paint paint, bool isAlone, const std::vector<ZVFixedPoint>& p) {
    const bool isSolid =
        isAlone && paint == Paint::Filled && kind & (kDrawFill | kDrawFillWithPen) && !Settings().pathOffset;
    if (isSolid && p.size() == 6)
        WriteDxfSolid(kind, {p[3], p[5], p[1], p[1]});
    else if (isSolid && p.size() == 8)
        WriteDxfSolid(kind, {p[0], p[5], p[1], p[3]});
    else if (isSolid && p.size() == 9)
        WriteDxfSolid(kind, {p[4], p[6], p[0], p[0]});
    else if (isSolid && IsLineEnd(kind) && IsConvex(p)) // such as a dot that was skewed
        WriteConvexSolids(kind, p);
    else if (!isSolid || !WriteAsSolid(kind, p))
        WriteDxfPolyline(kind, p.data(), int32_t(p.size()));
}

void WriteLine(ZVFixedPoint from, ZVFixedPoint to) {
    if (dxfWriter.options.linesAsLines) {
        PutText(0, "LINE");
        PutText(8, dxfWriter.layerName);
        PutText(6, GetDxfLineTypeName());
        PutInteger(62, GetPenColorIndex(Settings().pen.color));
        PutPagePoint(0, DxfPointOnPage(from));
        PutPagePoint(1, DxfPointOnPage(to));
    } else {
        StartPolyline(false, PenWidth(kFixedOne), Settings().pen); // closed, it would be drawn back again
        WriteDxfVertex(from);
        WriteDxfVertex(to);
        PutText(0, "SEQEND");
    }
}

// Writes what of the parts lies within the clips, or adds them to the clip that is being made.
void WriteWithinClips(int32_t kind, Fill fill, std::vector<PagePolygon> parts) {
    for (PagePolygon& part : parts) std::ranges::transform(part, part.begin(), DxfPointOnPage);
    if (kind & kDrawClip) return dxfWriter.clips.Add(parts, Settings().nonZeroWinding);
    if (fill != Fill::Nothing) kind &= ~kDrawFrame;      // which has the same colour, or isn't there
    const ReplacedValue matrix(Settings().hasMatrix, 0); // the pieces lie on the page
    const ReplacedValue closing(dxfWriter.isClosed, false);
    const std::vector<PagePolygon> pieces = dxfWriter.clips.Cut(parts, !(kind & kDrawFrame));
    for (const PagePolygon& piece : pieces) WritePolygon(kind, fill, pieces.size() == 1, piece);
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
    PutText(0, "VERTEX");
    PutText(8, dxfWriter.layerName);
    if (Settings().hasDash)
        if (const std::string lineType = GetDxfLineTypeName(); lineType != kDxfContinuous)
            PutText(6, lineType);
    PutPagePoint(0, DxfPointOnPage(point));
    if (bulge) PutReal(42, bulge);
    PutInteger(70, 0);
}

int32_t DxfLineProc(ZVFixedPoint from, ZVFixedPoint to) {
    if (!Settings().pen.visible || !Settings().lineStyle) return 0; // modules draw lines without looking
    if (Settings().hasArrows || Settings().lineStyle > kLastPlainLineStyle)
        return dxfWriter.formerProcs.DrawViewLine(from, to);
    if (!dxfWriter.clips.AreThere()) {
        WriteLine(from, to);
        return 0;
    }
    const std::vector<PagePolygon> pieces =
        dxfWriter.clips.Cut({{DxfPointOnPage(from), DxfPointOnPage(to)}}, false);
    const ReplacedValue matrix(Settings().hasMatrix, 0);
    for (const PagePolygon& piece : pieces) WriteLine(piece.front(), piece.back());
    return 0;
}

int32_t DxfPolyProc(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    if (kind & kDrawFrame && Settings().lineStyle > kLastPlainLineStyle) return 0;
    kind = WithoutWhiteLine(kind);
    std::vector<PagePolygon> polygons;
    for (int16_t i = 0; i < parts; points += counts[i++])
        polygons.push_back(ToFixedPoints(points, counts[i]));
    const bool isFilled = kind & (kDrawFill | kDrawFillWithPen) && GetPaintMode(kind) == Paint::Filled;
    const Fill fill = IsWhiteOnColor(kind, polygons) ? Fill::Edge : isFilled ? Fill::Solid : Fill::Nothing;
    if (dxfWriter.clips.AreThere())
        WriteWithinClips(kind, fill, std::move(polygons));
    else
        for (const PagePolygon& polygon : polygons) WritePolygon(kind, fill, parts == 1, polygon);
    return 0;
}

int32_t DxfCurveProc(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    kind = WithoutWhiteLine(kind);
    std::vector<PagePolygon> polygons;
    const PathPoint* part = points;
    for (int16_t i = 0; i < parts; part += counts[i++]) {
        const std::vector<PathPoint> polygon = FlattenBezierPath(part, counts[i]);
        polygons.push_back(ToFixedPoints(polygon.data(), int32_t(polygon.size())));
    }
    Paint paint = GetPaintMode(kind);
    const bool hasWhiteEdge = IsWhiteOnColor(kind, polygons);
    const bool isWritten =
        hasWhiteEdge || kind & kDrawClip ||
        (kind & kDrawFrame ? Settings().lineStyle <= kLastPlainLineStyle : paint == Paint::Filled);
    if (!isWritten) return 0;
    if (parts == 1 && !dxfWriter.clips.AreThere() && !(kind & kDrawClip) && HasColoredFill(kind))
        if (const std::optional<PageCircle> circle = FindCircle(points, counts[0])) {
            WriteDxfDisc(*circle, FillOf(kind));
            if (paint == Paint::Filled) return 0;
            kind = kDrawFrame;
            paint = Paint::Framed;
        }
    const Fill fill = hasWhiteEdge ? Fill::Edge : paint == Paint::Filled ? Fill::Solid : Fill::Nothing;
    if (dxfWriter.clips.AreThere())
        WriteWithinClips(kind, fill, std::move(polygons));
    else
        for (const PagePolygon& polygon : polygons) WriteCurve(kind, paint, parts == 1, polygon);
    return 0;
}

int32_t DxfOutlineTest(int32_t) {
    const ViewSettings& settings = Settings();
    const bool isSimple = settings.lineStyle == 1 && (!settings.pen.visible || IsPlain(settings.pen)) &&
                          settings.penWidth == settings.penHeight;
    return !isSimple;
}

int32_t DxfSilencedProc() {
    return 0;
}

int32_t DxfImageProc(const PSPixelMap*, const FixedRect*, const uint8_t*, const PSPixelMap*) {
    dxfWriter.lacksPictures = true;
    return 0;
}
