// Lines, curves and polygons.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Stroke.h"
#include <algorithm>
#include <cmath>
#include <numbers>

using namespace gdi;

void gdi::FillAndStroke(DeviceContext& dc, const Outline& outline, bool filled, bool stroked) {
    if (!dc.Target()) return;
    if (filled && dc.now.brush->log.lbStyle != BS_NULL) Fill(dc, outline, dc.now.fillMode, *dc.now.brush);
    if (stroked) Stroke(dc, outline);
}

void gdi::DrawFigures(DeviceContext& dc, const Path& figures, bool filled) {
    if (dc.pathOpen) {
        dc.path.Append(figures);
        dc.figureOpen = false;
    } else {
        FillAndStroke(dc, Flatten(figures), filled, true);
    }
}

void gdi::ContinueFigure(DeviceContext& dc, POINT end, const std::function<void(Path&)>& addLines) {
    Path figure;
    Path& path = dc.pathOpen ? dc.path : figure;
    if (!dc.pathOpen || !dc.figureOpen) path.MoveTo(dc.ToDevice(dc.now.position));
    addLines(path);
    if (dc.pathOpen) {
        dc.figureOpen = true;
    } else {
        FillAndStroke(dc, Flatten(figure), false, true);
    }
    dc.now.position = end;
}

// ---- Lines

BOOL MoveToEx(HDC hdc, int x, int y, POINT* old) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    if (old) *old = dc->now.position;
    dc->now.position = {x, y};
    dc->figureOpen = false;
    return TRUE;
}

BOOL LineTo(HDC hdc, int x, int y) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    ContinueFigure(*dc, {x, y}, [&](Path& path) { path.LineTo(dc->ToDevice(POINT{x, y})); });
    return TRUE;
}

// The context for a call with a list of points; null when something is missing.
static DeviceContext* WithPoints(HDC hdc, const POINT* points, size_t count, size_t least) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !points || count < least) return nullptr;
    return dc;
}

static void AddLines(const DeviceContext& dc, Path& path, const POINT* points, size_t count) {
    for (size_t i = 0; i < count; i++) path.LineTo(dc.ToDevice(points[i]));
}

static void AddCurves(const DeviceContext& dc, Path& path, const POINT* points, size_t count) {
    for (size_t i = 0; i + 2 < count; i += 3) {
        path.CurveTo(dc.ToDevice(points[i]), dc.ToDevice(points[i + 1]), dc.ToDevice(points[i + 2]));
    }
}

static void AddFigure(const DeviceContext& dc, Path& path, const POINT* points, size_t count, bool closed) {
    path.MoveTo(dc.ToDevice(points[0]));
    AddLines(dc, path, points + 1, count - 1);
    if (closed) path.Close();
}

BOOL Polyline(HDC hdc, const POINT* points, int count) {
    DeviceContext* dc = WithPoints(hdc, points, size_t(std::max(count, 0)), 2);
    if (!dc) return FALSE;
    Path path;
    AddFigure(*dc, path, points, size_t(count), false);
    DrawFigures(*dc, path, false);
    return TRUE;
}

BOOL PolylineTo(HDC hdc, const POINT* points, DWORD count) {
    DeviceContext* dc = WithPoints(hdc, points, count, 1);
    if (!dc) return FALSE;
    ContinueFigure(*dc, points[count - 1], [&](Path& path) { AddLines(*dc, path, points, count); });
    return TRUE;
}

BOOL PolyBezier(HDC hdc, const POINT* points, DWORD count) {
    if (count % 3 != 1) return FALSE;
    DeviceContext* dc = WithPoints(hdc, points, count, 4);
    if (!dc) return FALSE;
    Path path;
    path.MoveTo(dc->ToDevice(points[0]));
    AddCurves(*dc, path, points + 1, count - 1);
    DrawFigures(*dc, path, false);
    return TRUE;
}

BOOL PolyBezierTo(HDC hdc, const POINT* points, DWORD count) {
    if (count % 3 != 0) return FALSE;
    DeviceContext* dc = WithPoints(hdc, points, count, 3);
    if (!dc) return FALSE;
    ContinueFigure(*dc, points[count - 1], [&](Path& path) { AddCurves(*dc, path, points, count); });
    return TRUE;
}

// ---- Polygons and several figures at once

BOOL Polygon(HDC hdc, const POINT* points, int count) {
    DeviceContext* dc = WithPoints(hdc, points, size_t(std::max(count, 0)), 2);
    if (!dc) return FALSE;
    Path path;
    AddFigure(*dc, path, points, size_t(count), true);
    DrawFigures(*dc, path, true);
    return TRUE;
}

BOOL PolyPolygon(HDC hdc, const POINT* points, const int* counts, int polygons) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !points || !counts || polygons < 1 || *std::min_element(counts, counts + polygons) < 2)
        return FALSE;
    Path path;
    for (int i = 0; i < polygons; i++) {
        AddFigure(*dc, path, points, size_t(counts[i]), true);
        points += counts[i];
    }
    DrawFigures(*dc, path, true);
    return TRUE;
}
