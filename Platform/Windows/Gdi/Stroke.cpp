#include "Platform/Windows/Gdi/Stroke.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Scan.h"
#include "Platform/Windows/Gdi/Smooth.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace gdi {

namespace {

template <class Callback> void ForLines(const Outline& outline, Callback&& line) {
    size_t start = 0;
    for (const Outline::Figure& figure : outline.figures) {
        for (size_t i = start + 1; i < figure.end; i++) line(outline.points[i - 1], outline.points[i]);
        if (figure.closed) line(outline.points[figure.end - 1], outline.points[start]);
        start = figure.end;
    }
}

bool IsInDash(const std::vector<double>& dashes, double total, double position) {
    position = std::fmod(position, total);
    size_t dash = 0;
    while (dash < dashes.size() && position >= dashes[dash]) position -= dashes[dash++];
    return dash % 2 == 0;
}

void DrawDashed(DeviceContext& dc, const Outline& outline, const std::vector<double>& dashes,
                Painter& painter) {
    Brush background;
    background.log.lbColor = dc.now.backColor;
    Painter gaps(dc, background);
    const bool fillsGaps = dc.now.backMode == OPAQUE && dc.now.pen->kind == OBJ_PEN;
    const double total = std::accumulate(dashes.begin(), dashes.end(), 0.0);
    int position = 0;
    ForLines(outline, [&](Vector from, Vector to) {
        const bool steep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
        const int start = Round(steep ? from.y : from.x);
        position += ScanLine(from, to, painter.Bounds(), [&](int y, int left, int right) {
            for (int x = left; x < right; x++) {
                if (IsInDash(dashes, total, position + std::abs((steep ? y : x) - start))) {
                    painter(y, x, x + 1);
                } else if (fillsGaps) {
                    gaps(y, x, x + 1);
                }
            }
        });
    });
}

// Lines one pixel wide.
void DrawThin(DeviceContext& dc, const Outline& outline) {
    Painter painter(dc, dc.now.pen->brush);
    if (painter.DrawsNothing()) return;
    const std::vector<double> dashes = PenDashes(dc, true);
    if (!dashes.empty()) {
        DrawDashed(dc, outline, dashes, painter);
        return;
    }
    const RECT bounds = painter.Bounds();
    const RunSink sink = std::ref(painter);
    ForLines(outline, [&](Vector from, Vector to) { ScanLine(from, to, bounds, sink); });
}

constexpr double kRounding = 1e-3; // pixels; a curve that runs straight strays by less

bool IsOnStraightWay(Vector from, Vector at, Vector to) {
    const Vector here = at - from, on = to - at;
    return std::abs(Cross(here, on)) < kRounding * Length(to - from) && here.x * on.x + here.y * on.y > 0;
}

// Straight curves have many points on their way.
std::vector<Vector> CornersOf(const Outline& outline, size_t start, const Outline::Figure& figure) {
    const auto isSame = [](Vector a, Vector b) { return Length(b - a) < kRounding; };
    std::vector<Vector> points;
    for (size_t i = start; i < figure.end; i++)
        if (points.empty() || !isSame(points.back(), outline.points[i])) points.push_back(outline.points[i]);
    while (figure.closed && points.size() > 1 && isSame(points.back(), points.front())) points.pop_back();

    std::vector<Vector> corners;
    const size_t count = points.size();
    for (size_t i = 0; i < count; i++) {
        const bool isEnd = i == 0 || (!figure.closed && i + 1 == count);
        if (isEnd || !IsOnStraightWay(corners.back(), points[i], points[(i + 1) % count]))
            corners.push_back(points[i]);
    }
    return corners;
}

// The side after a corner, which is level or upright. On a curve its neighbours are about as long, and each
// strays only a little from the way of the other.
bool IsTopOfCurve(const std::vector<Vector>& corners, size_t i, bool closed) {
    constexpr double kAboutAsLong = 1.0 / 3, kLittle = 0.5; // pixels
    const size_t count = corners.size();
    if (!closed && (i == 0 || i + 2 == count)) return false;
    const auto side = [&](size_t from) { return corners[(from + 1) % count] - corners[from % count]; };
    const Vector own = side(i);
    const auto goesOn = [&](Vector other) {
        return Length(other) > kAboutAsLong * Length(own) && own.x * other.x + own.y * other.y > 0 &&
               std::abs(Cross(own, other)) < kLittle * Length(other);
    };
    return goesOn(side(i + count - 1)) && goesOn(side(i + 1));
}

// What lies close to a moved corner goes along, the less the farther it is: a short line beside it would turn
// back otherwise.
void SpreadMoves(std::vector<Vector>& moves, const std::vector<Vector>& corners, bool closed) {
    constexpr double kLessPerPixel = 0.125;
    const auto follow = [&](size_t i, size_t other) {
        const double less = kLessPerPixel * Length(corners[i] - corners[other]);
        moves[i] = {std::max(moves[i].x, moves[other].x - less), std::max(moves[i].y, moves[other].y - less)};
    };
    const size_t count = corners.size(), steps = closed ? 2 * count : count;
    for (size_t i = 1; i < steps; i++) follow(i % count, (i - 1) % count);
    for (size_t i = steps; i-- > 1;) follow((i - 1) % count, i % count);
}

// Moves level and upright lines by half a pixel: on whole coordinates those one or three pixels wide then
// fill whole pixels, and the same ones as without smooth edges. Slanted and wider ones would only lie beside
// their place.
Outline OntoPixels(const Outline& outline) {
    Outline moved;
    size_t start = 0;
    for (const Outline::Figure& figure : outline.figures) {
        const std::vector<Vector> corners = CornersOf(outline, start, figure);
        const size_t count = corners.size();
        std::vector<Vector> moves(count);
        for (size_t i = 0; i + !figure.closed < count; i++) {
            const size_t next = (i + 1) % count;
            const bool isLevel = std::abs(corners[i].y - corners[next].y) < kRounding,
                       isUpright = std::abs(corners[i].x - corners[next].x) < kRounding;
            if ((!isLevel && !isUpright) || IsTopOfCurve(corners, i, figure.closed)) continue;
            for (const size_t end : {i, next}) {
                const bool isEnd = !figure.closed && (end == 0 || end + 1 == count);
                if (isUpright || isEnd) moves[end].x = 0.5;
                if (isLevel || isEnd) moves[end].y = 0.5;
            }
        }
        SpreadMoves(moves, corners, figure.closed);
        for (size_t i = 0; i < count; i++) moved.points.push_back(corners[i] + moves[i]);
        moved.EndFigure(figure.closed);
        start = figure.end;
    }
    return moved;
}

} // namespace

void Stroke(DeviceContext& dc, const Outline& outline) {
    const Pen& pen = *dc.now.pen;
    if ((pen.style & PS_STYLE_MASK) == PS_NULL) return;
    const int width = Round(PenWidth(dc));
    const bool isSmooth = DrawsSmoothly(dc, pen.brush);
    if (width == 1 && !isSmooth) return DrawThin(dc, outline);
    const bool fillsPixels = isSmooth && (width == 1 || width == 3);
    Fill(dc, Widen(dc, fillsPixels ? OntoPixels(outline) : outline), WINDING, pen.brush);
}

} // namespace gdi
