#include "Platform/Windows/Gdi/Stroke.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Scan.h"
#include "Platform/Windows/Gdi/Smooth.h"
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

std::vector<Vector> CornersOf(const Outline& outline, size_t start, const Outline::Figure& figure) {
    const auto isSame = [](Vector a, Vector b) { return Length(b - a) < kRounding; };
    std::vector<Vector> corners;
    for (size_t i = start; i < figure.end; i++)
        if (corners.empty() || !isSame(corners.back(), outline.points[i]))
            corners.push_back(outline.points[i]);
    while (figure.closed && corners.size() > 1 && isSame(corners.back(), corners.front())) corners.pop_back();
    return corners;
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
        for (size_t i = 0; i < count; i++) {
            const bool isFirst = !figure.closed && i == 0, isLast = !figure.closed && i + 1 == count;
            const Vector before = corners[isFirst ? i : (i + count - 1) % count],
                         after = corners[isLast ? i : (i + 1) % count], at = corners[i];
            const auto runsAlong = [&](double Vector::*across) {
                return (!isFirst && std::abs(before.*across - at.*across) < kRounding) ||
                       (!isLast && std::abs(after.*across - at.*across) < kRounding);
            };
            const bool isLevel = runsAlong(&Vector::y), isUpright = runsAlong(&Vector::x);
            const bool isEnd = (isFirst || isLast) && (isLevel || isUpright);
            moved.points.push_back(at + Vector{isUpright || isEnd ? 0.5 : 0, isLevel || isEnd ? 0.5 : 0});
        }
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
