// Where the shapes of a view end: on the pixels of its device context.
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace {

// A path as the drawing procedures get it.
struct DrawnPath {
    const PathPoint* points;
    const int32_t* counts; // of points in each part
    int16_t parts;
    bool isCurved; // four points for each segment
};

void AddToPath(HDC context, const Affine& toDevice, const PathPoint* points, int32_t count, bool isCurved) {
    if (count < 1) return;
    std::vector<POINT> line;
    for (int32_t i = 0; i < count; i++)
        if (!isCurved || i == 0 || i % 4 != 0) line.push_back(FinePoint(toDevice(points[i])));
    const bool isClosed =
        count > 2 && points[0].x == points[count - 1].x && points[0].y == points[count - 1].y;
    MoveToEx(context, line[0].x, line[0].y, nullptr);
    if (line.size() == 1) return;
    if (isCurved)
        PolyBezierTo(context, line.data() + 1, DWORD((line.size() - 1) / 3 * 3));
    else
        PolylineTo(context, line.data() + 1, DWORD(line.size() - 1));
    if (isClosed) CloseFigure(context);
}

// Whatever is made of the path takes it away.
void MakePath(HDC context, const Affine& toDevice, const DrawnPath& path) {
    BeginPath(context);
    const PathPoint* points = path.points;
    for (int16_t i = 0; i < path.parts; i++) {
        AddToPath(context, toDevice, points, path.counts[i], path.isCurved);
        points += path.counts[i];
    }
    EndPath(context);
}

constexpr DWORD kCaps[] = {PS_ENDCAP_FLAT, PS_ENDCAP_ROUND, PS_ENDCAP_SQUARE};
constexpr DWORD kJoins[] = {PS_JOIN_MITER, PS_JOIN_ROUND, PS_JOIN_BEVEL};

// A pen in units of 1/32 of a pixel.
HPEN MakePen(const ViewSettings& settings, double scale, COLORREF color) {
    const double width = std::max(1.0, ToPoints(settings.penWidth) * scale);
    const LOGBRUSH brush{BS_SOLID, color, 0};
    DWORD style = PS_GEOMETRIC | kCaps[std::clamp(settings.lineCap, 0, 2)] |
                  kJoins[std::clamp(settings.lineJoin, 0, 2)];
    std::vector<DWORD> dashes;
    if (settings.hasDash)
        for (int16_t i = 0; i < std::clamp<int16_t>(settings.dash.count, 0, 14); i++)
            dashes.push_back(
                DWORD(std::max(1.0, ToPoints(settings.dash.lengths[i]) * scale * FineContext::kUnits)));
    style |= dashes.empty() ? PS_SOLID : PS_USERSTYLE;
    return ExtCreatePen(style, DWORD(std::lround(width * FineContext::kUnits)), &brush, DWORD(dashes.size()),
                        dashes.empty() ? nullptr : dashes.data());
}

void UseMiterLimit(HDC context, const ViewSettings& settings) {
    if (settings.miterAngle > 0)
        SetMiterLimit(context, float(1 / std::sin(ToPoints(settings.miterAngle) / 2)), nullptr);
}

// In feedback modes shapes are drawn on what is there, in such a way that drawing them again restores it. The
// inverting one shows colours on white; black and white ones invert.
void UseTransferMode(HDC context, int16_t mode, COLORREF color) {
    const bool isColored = color != RGB(0, 0, 0) && color != RGB(255, 255, 255);
    if (mode == kDrawInverted)
        SetROP2(context, isColored ? R2_NOTXORPEN : R2_NOT);
    else if (mode == kDrawFeedback)
        SetROP2(context, R2_XORPEN);
}

// Paints a path with the drawing state of a view. Each part sets all that it needs, so their order only tells
// what covers what.
class PathPainter {
public:
    PathPainter(const ViewSettings& settings, const DrawnPath& path)
        : settings(settings), path(path), context(settings.context), fine(context) {}

    void Fill(const ViewInk& ink) {
        MakePath(context, ToDevice(settings), path);
        SetPolyFillMode(context, settings.nonZeroWinding ? WINDING : ALTERNATE);
        UseTransferMode(context, settings.transferMode, ColorOf(ink.color));
        fine.Select(CreateSolidBrush(ColorOf(ink.color)));
        FillPath(context);
    }

    void Frame() {
        const COLORREF color = ColorOf(settings.pen.color);
        MakePath(context, ToDevice(settings), path);
        UseTransferMode(context, settings.transferMode, color);
        fine.Select(MakePen(settings, ToPoints(settings.scaleH), color));
        UseMiterLimit(context, settings);
        StrokePath(context);
    }

private:
    const ViewSettings& settings;
    const DrawnPath& path;
    const HDC context;
    FineContext fine;
};

// The corners of an upright rectangle on the device; none of any other path.
std::optional<std::pair<PathPoint, PathPoint>> RectangleOf(const DrawnPath& path, const Affine& toDevice) {
    constexpr double kSame = 1e-6;
    if (path.parts != 1 || path.counts[0] < 4) return {};
    const int32_t perSide = path.isCurved ? 4 : 2, step = path.isCurved ? 4 : 1;
    const PathPoint start = toDevice(path.points[0]);
    PathPoint least = start, most = start;
    double twiceArea = 0;
    for (int32_t i = 0; i + perSide <= path.counts[0]; i += step) {
        const PathPoint from = toDevice(path.points[i]);
        bool isUpright = true, isLevel = true;
        PathPoint to = from;
        for (int32_t k = 1; k < perSide; ++k) {
            to = toDevice(path.points[i + k]);
            isUpright = isUpright && std::abs(to.x - from.x) < kSame;
            isLevel = isLevel && std::abs(to.y - from.y) < kSame;
        }
        if (!isUpright && !isLevel) return {};
        twiceArea += (from.x - start.x) * (to.y - start.y) - (to.x - start.x) * (from.y - start.y);
        least = {std::min(least.x, to.x), std::min(least.y, to.y)};
        most = {std::max(most.x, to.x), std::max(most.y, to.y)};
    }
    const double area = (most.x - least.x) * (most.y - least.y);
    if (area <= 0 || std::abs(std::abs(twiceArea) / 2 - area) > kSame * std::max(area, 1.0)) return {};
    return std::pair(least, most);
}

// The pixels of which a rectangle covers more than a sliver, since a thin line in it is drawn on each that it
// touches; at least one.
std::array<PathPoint, 5> CoveredPixels(PathPoint least, PathPoint most) {
    constexpr double kSliver = 0.1;
    const double left = std::floor(least.x + kSliver), top = std::floor(least.y + kSliver),
                 right = std::max(std::ceil(most.x - kSliver), left + 1),
                 bottom = std::max(std::ceil(most.y - kSliver), top + 1);
    return {{{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}}};
}

// A region has the pixels whose top left corner lies in the path. Beside smooth shapes it is their middle
// that counts, but for rectangles.
HRGN RegionWithin(HDC context, const ViewSettings& settings, const DrawnPath& path) {
    Affine toRegion = ToDevice(settings);
    const auto rectangle = IsAntialiased(context) ? RectangleOf(path, toRegion) : std::nullopt;
    const FineContext fine(context);
    if (rectangle) {
        const std::array<PathPoint, 5> corners = CoveredPixels(rectangle->first, rectangle->second);
        const int32_t count = corners.size();
        SetPolyFillMode(context, ALTERNATE);
        MakePath(context, {}, {corners.data(), &count, 1, false});
        return PathToRegion(context);
    }
    if (IsAntialiased(context)) toRegion.h -= 0.5, toRegion.v -= 0.5;
    SetPolyFillMode(context, settings.nonZeroWinding ? WINDING : ALTERNATE);
    MakePath(context, toRegion, path);
    return PathToRegion(context);
}

int32_t Draw(int32_t kind, const DrawnPath& path) {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    const HDC context = settings.context;
    if (!context || path.parts < 1) return 0;
    if (kind & kDrawClip) {
        CurrentView().clips.Add(context, RegionWithin(context, settings, path));
        return 0;
    }
    PathPainter painter(settings, path);
    if (kind & kDrawFill)
        painter.Fill(settings.fill);
    else if (kind & kDrawFillWithPen)
        painter.Fill(settings.pen);
    if (kind & kDrawFrame) painter.Frame();
    return 0;
}

int32_t DrawViewPolygons(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return Draw(kind, {points, counts, parts, false});
}
int32_t DrawViewCurves(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return Draw(kind, {points, counts, parts, true});
}

int32_t BeginViewClip() {
    CurrentView().clips.Begin(hostGlobals->currentView->settings->context);
    return 0;
}
int32_t SetViewClip() {
    CurrentView().clips.Set(hostGlobals->currentView->settings->context);
    return 1;
}
int32_t EndViewClip() {
    CurrentView().clips.End(hostGlobals->currentView->settings->context);
    return 0;
}

void DrawMark(ZVFixedPoint point, int size, bool isFilled) {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    if (!settings.context) return;
    const PathPoint centre = ToDevice(settings)(ToPathPoint(point));
    const int x = int(std::lround(centre.x)), y = int(std::lround(centre.y));
    const uint64_t place = uint64_t(uint32_t(x)) << 32 | uint32_t(y) << 1 | uint32_t(isFilled);
    if (auto& handles = CurrentView().handles; handles && !handles->insert(place).second) return;
    const RECT outside{x - size, y - size, x + size, y + size};
    const RECT inside{x - size + 1, y - size + 1, x + size - 1, y + size - 1};
    InvertRect(settings.context, &outside);
    if (!isFilled) InvertRect(settings.context, &inside);
}
void DrawHandle(ZVFixedPoint point) {
    DrawMark(point, 3, true);
}
void DrawActiveHandle(ZVFixedPoint point) {
    DrawMark(point, 4, false);
}

} // namespace

void ClipStack::Begin(HDC context) {
    if (context) levels.push_back({SaveDC(context), nullptr});
}

void ClipStack::Add(HDC context, HRGN region) {
    if (!region) return;
    if (levels.empty()) { // outside of a bracket the clip holds at once
        ExtSelectClipRgn(context, region, RGN_AND);
        DeleteObject(region);
        return;
    }
    HRGN& collected = levels.back().region;
    if (!collected)
        collected = region;
    else {
        CombineRgn(collected, collected, region, RGN_OR);
        DeleteObject(region);
    }
}

void ClipStack::Set(HDC context) {
    if (levels.empty() || !levels.back().region) return;
    ExtSelectClipRgn(context, levels.back().region, RGN_AND);
    DeleteObject(levels.back().region);
    levels.back().region = nullptr;
}

void ClipStack::End(HDC context) {
    if (levels.empty()) return;
    if (levels.back().region) DeleteObject(levels.back().region);
    RestoreDC(context, levels.back().saved);
    levels.pop_back();
}

// Straight segments with their control points on their ends would be widened in many slivers.
static void SpreadControlPoints(std::vector<PathPoint>& points) {
    const auto isSame = [](PathPoint a, PathPoint b) { return a.x == b.x && a.y == b.y; };
    for (size_t i = 0; i + 3 < points.size(); i += 4) {
        const PathPoint from = points[i], to = points[i + 3];
        if (!isSame(from, points[i + 1]) || !isSame(to, points[i + 2])) continue;
        const PathPoint third{(to.x - from.x) / 3, (to.y - from.y) / 3};
        points[i + 1] = {from.x + third.x, from.y + third.y};
        points[i + 2] = {to.x - third.x, to.y - third.y};
    }
}

// The pen's nib is made round by squeezing the page; what it covers is stretched back.
ViewPath StrokeShape(const ViewPath& path, const ViewSettings& settings) {
    std::vector<PathPoint> drawn = path.points;
    if (path.isCurved) SpreadControlPoints(drawn);
    const double width = std::max(ToPoints(settings.penWidth), 0.01),
                 height = std::max(ToPoints(settings.penHeight), 0.01);
    constexpr double fineness = 4; // times that of the context
    const Affine squeeze{fineness, 0, 0, fineness * width / height, 0, 0};
    const HDC context = CreateCompatibleDC(nullptr);
    ViewPath shape;
    {
        FineContext fine(context);
        ViewSettings round = settings;
        if (width != height) round.lineJoin = round.lineCap = 1;
        fine.Select(MakePen(round, fineness, 0));
        MakePath(context, squeeze,
                 {drawn.data(), path.counts.data(), int16_t(path.counts.size()), path.isCurved});
        UseMiterLimit(context, settings);
        WidenPath(context);
        FlattenPath(context);
        const int count = GetPath(context, nullptr, nullptr, 0);
        std::vector<POINT> points(size_t(std::max(count, 0)));
        std::vector<BYTE> types(points.size());
        if (count > 0) GetPath(context, points.data(), types.data(), count);
        const Affine back = Inverse(squeeze).value_or(Affine{});
        for (size_t i = 0; i < points.size(); i++) {
            if ((types[i] & ~PT_CLOSEFIGURE) == PT_MOVETO) shape.counts.push_back(0);
            if (shape.counts.empty()) continue;
            shape.points.push_back(
                back({double(points[i].x) / FineContext::kUnits, double(points[i].y) / FineContext::kUnits}));
            shape.counts.back()++;
            if (types[i] & PT_CLOSEFIGURE) {
                shape.points.push_back(shape.points[shape.points.size() - size_t(shape.counts.back())]);
                shape.counts.back()++;
            }
        }
    }
    DeleteDC(context);
    shape.isClosed = true;
    return shape;
}

void BuildPixelShapes(ViewDrawProcs& procs) {
    procs.DrawViewPolygons = DrawViewPolygons;
    procs.DrawViewCurves = DrawViewCurves;
    procs.BeginViewClip = BeginViewClip;
    procs.SetViewClip = SetViewClip;
    procs.EndViewClip = EndViewClip;
    procs.DrawHandle = DrawHandle;
    procs.DrawActiveHandle = DrawActiveHandle;
}
