// Lines, curves and polygons.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Stroke.h"
#include <algorithm>
#include <cmath>
#include <numbers>

using namespace gdi;

void gdi::FillAndStroke(DeviceContext& dc, const Outline& outline, bool filled, bool stroked) {
    if (dc.recorder) {
        dc.Cover(outline.Box(PenWidth(dc) / 2));
        return;
    }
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
    DeviceContext* dc = Recorded(hdc, EMR_MOVETOEX, {x, y});
    if (!dc) return FALSE;
    if (old) *old = dc->now.position;
    dc->now.position = {x, y};
    dc->figureOpen = false;
    return TRUE;
}

BOOL GetCurrentPositionEx(HDC hdc, POINT* position) {
    const DeviceContext* dc = ContextOf(hdc);
    if (dc) *position = dc->now.position;
    return dc != nullptr;
}

BOOL LineTo(HDC hdc, int x, int y) {
    DeviceContext* dc = Recorded(hdc, EMR_LINETO, {x, y});
    if (!dc) return FALSE;
    ContinueFigure(*dc, {x, y}, [&](Path& path) { path.LineTo(dc->ToDevice(POINT{x, y})); });
    return TRUE;
}

// The context for a call with a list of points, after it has recorded the call; null when something is
// missing.
static DeviceContext* WithPoints(HDC hdc, DWORD type, const POINT* points, size_t count, size_t least) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !points || count < least) return nullptr;
    if (dc->recorder) dc->recorder->Points(type, {points, count});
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
    DeviceContext* dc = WithPoints(hdc, EMR_POLYLINE, points, size_t(std::max(count, 0)), 2);
    if (!dc) return FALSE;
    Path path;
    AddFigure(*dc, path, points, size_t(count), false);
    DrawFigures(*dc, path, false);
    return TRUE;
}

BOOL PolylineTo(HDC hdc, const POINT* points, DWORD count) {
    DeviceContext* dc = WithPoints(hdc, EMR_POLYLINETO, points, count, 1);
    if (!dc) return FALSE;
    ContinueFigure(*dc, points[count - 1], [&](Path& path) { AddLines(*dc, path, points, count); });
    return TRUE;
}

BOOL PolyBezier(HDC hdc, const POINT* points, DWORD count) {
    if (count % 3 != 1) return FALSE;
    DeviceContext* dc = WithPoints(hdc, EMR_POLYBEZIER, points, count, 4);
    if (!dc) return FALSE;
    Path path;
    path.MoveTo(dc->ToDevice(points[0]));
    AddCurves(*dc, path, points + 1, count - 1);
    DrawFigures(*dc, path, false);
    return TRUE;
}

BOOL PolyBezierTo(HDC hdc, const POINT* points, DWORD count) {
    if (count % 3 != 0) return FALSE;
    DeviceContext* dc = WithPoints(hdc, EMR_POLYBEZIERTO, points, count, 3);
    if (!dc) return FALSE;
    ContinueFigure(*dc, points[count - 1], [&](Path& path) { AddCurves(*dc, path, points, count); });
    return TRUE;
}

BOOL PolyDraw(HDC hdc, const POINT* points, const BYTE* types, int count) {
    if (!ContextOf(hdc) || !points || !types || count < 0) return FALSE;
    POINT start;
    GetCurrentPositionEx(hdc, &start);
    for (int i = 0; i < count; i++) {
        switch (types[i] & ~PT_CLOSEFIGURE) {
        case PT_MOVETO:
            start = points[i];
            MoveToEx(hdc, start.x, start.y, nullptr);
            break;
        case PT_LINETO:
            LineTo(hdc, points[i].x, points[i].y);
            break;
        case PT_BEZIERTO:
            if (i + 2 >= count || types[i + 1] != PT_BEZIERTO) return FALSE;
            PolyBezierTo(hdc, points + i, 3);
            i += 2;
            break;
        default:
            return FALSE;
        }
        if (!(types[i] & PT_CLOSEFIGURE)) continue;
        if (ContextOf(hdc)->pathOpen) {
            CloseFigure(hdc);
        } else {
            LineTo(hdc, start.x, start.y);
        }
    }
    return TRUE;
}

// ---- Polygons and several figures at once

BOOL Polygon(HDC hdc, const POINT* points, int count) {
    DeviceContext* dc = WithPoints(hdc, EMR_POLYGON, points, size_t(std::max(count, 0)), 2);
    if (!dc) return FALSE;
    Path path;
    AddFigure(*dc, path, points, size_t(count), true);
    DrawFigures(*dc, path, true);
    return TRUE;
}

static BOOL DrawMany(HDC hdc, DWORD type, const POINT* points, std::span<const DWORD> counts, bool closed) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !points || std::any_of(counts.begin(), counts.end(), [](DWORD count) { return count < 2; })) {
        return FALSE;
    }
    Path path;
    const POINT* next = points;
    for (DWORD count : counts) {
        AddFigure(*dc, path, next, count, closed);
        next += count;
    }
    if (dc->recorder) dc->recorder->Figures(type, {points, next}, counts);
    DrawFigures(*dc, path, closed);
    return TRUE;
}

BOOL PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons) {
    if (!counts || polygons < 1 || *std::min_element(counts, counts + polygons) < 2) return FALSE;
    const std::vector<DWORD> sizes(counts, counts + polygons);
    return DrawMany(dc, EMR_POLYPOLYGON, points, sizes, true);
}

BOOL PolyPolyline(HDC dc, const POINT* points, const DWORD* counts, DWORD lines) {
    return counts && lines > 0 && DrawMany(dc, EMR_POLYPOLYLINE, points, {counts, lines}, false);
}
