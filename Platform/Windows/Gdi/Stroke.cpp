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

} // namespace

void Stroke(DeviceContext& dc, const Outline& outline) {
    const Pen& pen = *dc.now.pen;
    if ((pen.style & PS_STYLE_MASK) == PS_NULL) return;
    const double width = PenWidth(dc);
    const bool smooth = DrawsSmoothly(dc, pen.brush);
    if (width < 1.5 && !smooth) {
        DrawThin(dc, outline);
        return;
    }
    Outline covered = Widen(dc, outline);
    // A line of an odd width on whole coordinates then fills whole pixels, and the same ones as without
    // smooth edges.
    if (smooth && Round(width) % 2 == 1) covered.Transform({1, 0, 0, 1, 0.5, 0.5});
    Fill(dc, covered, WINDING, pen.brush);
}

} // namespace gdi
