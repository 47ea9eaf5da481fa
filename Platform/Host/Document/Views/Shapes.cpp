// The shapes of objects, as the host's own procedures draw them: all become paths.
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"

#include <numbers>

namespace {

int32_t DrawViewLine(ZVFixedPoint from, ZVFixedPoint to) {
    ViewPath path;
    path.AddPolygon({ToPathPoint(from), ToPathPoint(to)});
    PaintPath(kDrawFrame, path);
    return 0;
}

int32_t DrawViewRect(int32_t kind, const FixedRect* rect) {
    const double top = ToPoints(rect->top), left = ToPoints(rect->left);
    const double bottom = ToPoints(rect->bottom), right = ToPoints(rect->right);
    ViewPath path;
    path.AddPolygon({{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}});
    PaintPath(kind, path);
    return 0;
}

int32_t DrawViewRoundRect(int32_t kind, const FixedRect* rect, Fixed cornerWidth, Fixed cornerHeight) {
    ViewPath path;
    path.Add(RoundRectCurve(*rect, cornerHeight / 2, cornerWidth / 2));
    PaintPath(kind, path);
    return 0;
}

int32_t DrawViewOval(int32_t kind, const FixedRect* rect) {
    ViewPath path;
    path.Add(OvalCurve(*rect));
    PaintPath(kind, path);
    return 0;
}

// Filled arcs are sectors; only the curve of one is framed.
int32_t DrawViewArc(int32_t kind, const FixedRect* oval, Fixed start, Fixed extent) {
    constexpr double degrees = 180 / std::numbers::pi;
    kind = ShownParts(kind);
    const Contour arc = ArcCurve(*oval, 90 - ToPoints(start) * degrees, -ToPoints(extent) * degrees);
    if (kind & ~kDrawFrame) {
        const PathPoint centre{ToPoints(oval->left / 2 + oval->right / 2),
                               ToPoints(oval->top / 2 + oval->bottom / 2)};
        Contour sector = arc;
        const PathPoint first = arc.points.front(), last = arc.points.back();
        for (const PathPoint& point : {last, last, centre, centre, centre, centre, first, first})
            sector.points.push_back(point);
        sector.isClosed = true;
        ViewPath path;
        path.Add(sector);
        PaintPath(kind & ~kDrawFrame, path);
    }
    if (kind & kDrawFrame) {
        ViewPath path;
        path.Add(arc);
        PaintPath(kDrawFrame, path);
    }
    return 0;
}

std::vector<PathPoint> ToPathPoints(const ZVFixedPoint* points, int32_t count) {
    std::vector<PathPoint> result;
    for (int32_t i = 0; i < count; i++) result.push_back(ToPathPoint(points[i]));
    return result;
}

int32_t DrawViewPolygon(int32_t kind, const ZVFixedPoint* points, int16_t count) {
    const int32_t counts[] = {count};
    return CurrentView().drawProcs.DrawPolygonPath(kind, ToPathPoints(points, count).data(), counts, 1);
}

int32_t DrawViewPolyPolygon(int32_t kind, const ZVFixedPoint* points, const int32_t* counts, int16_t parts) {
    int32_t total = 0;
    for (int16_t i = 0; i < parts; i++) total += counts[i];
    return CurrentView().drawProcs.DrawPolygonPath(kind, ToPathPoints(points, total).data(), counts, parts);
}

int32_t DrawViewBezier(int32_t kind, const ZVFixedPoint* points, int16_t count) {
    const int32_t counts[] = {count};
    return CurrentView().drawProcs.DrawBezierPath(kind, ToPathPoints(points, count).data(), counts, 1);
}

int32_t DrawParts(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts,
                  bool isCurved) {
    ViewPath path;
    path.isCurved = isCurved;
    path.isClosed = parts > 0;
    for (int16_t i = 0; i < parts; i++) {
        if (counts[i] < 1) continue;
        const PathPoint first = points[0], last = points[counts[i] - 1];
        path.isClosed = path.isClosed && first.x == last.x && first.y == last.y;
        path.counts.push_back(counts[i]);
        path.points.insert(path.points.end(), points, points + counts[i]);
        points += counts[i];
    }
    PaintPath(kind, path);
    return 0;
}

int32_t DrawPolygonPath(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return DrawParts(kind, points, counts, parts, false);
}
int32_t DrawBezierPath(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return DrawParts(kind, points, counts, parts, true);
}

int32_t NeedsStrokeShape(int32_t) {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    return settings.lineStyle > 1 || settings.penWidth != settings.penHeight ||
           settings.pen.kind != kFillColor;
}

int32_t SkipsLineParts() {
    return 0;
}

} // namespace

void BuildShapes(ViewDrawProcs& procs) {
    procs.DrawViewLine = DrawViewLine;
    procs.DrawViewRect = DrawViewRect;
    procs.DrawViewRoundRect = DrawViewRoundRect;
    procs.DrawViewOval = DrawViewOval;
    procs.DrawViewArc = DrawViewArc;
    procs.DrawViewPolygon = DrawViewPolygon;
    procs.DrawViewPolyPolygon = DrawViewPolyPolygon;
    procs.DrawViewBezier = DrawViewBezier;
    procs.DrawPolygonPath = DrawPolygonPath;
    procs.DrawBezierPath = DrawBezierPath;
    procs.NeedsStrokeShape = NeedsStrokeShape;
    procs.SkipsLineParts = SkipsLineParts;
}
