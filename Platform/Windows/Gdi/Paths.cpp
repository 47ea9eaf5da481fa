// Paths that a context collects.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Scan.h"
#include "Platform/Windows/Gdi/Stroke.h"
#include <algorithm>

using namespace gdi;

BOOL BeginPath(HDC hdc) {
    DeviceContext* dc = Recorded(hdc, EMR_BEGINPATH, {});
    if (!dc) return FALSE;
    dc->path = {};
    dc->pathOpen = true;
    dc->pathReady = dc->figureOpen = false;
    return TRUE;
}

BOOL EndPath(HDC hdc) {
    DeviceContext* dc = Recorded(hdc, EMR_ENDPATH, {});
    if (!dc || !dc->pathOpen) return FALSE;
    dc->pathOpen = false;
    dc->pathReady = true;
    return TRUE;
}

BOOL AbortPath(HDC hdc) {
    DeviceContext* dc = Recorded(hdc, EMR_ABORTPATH, {});
    if (!dc) return FALSE;
    dc->path = {};
    dc->pathOpen = dc->pathReady = false;
    return TRUE;
}

BOOL CloseFigure(HDC hdc) {
    DeviceContext* dc = Recorded(hdc, EMR_CLOSEFIGURE, {});
    if (!dc || !dc->pathOpen) return FALSE;
    if (dc->figureOpen) dc->path.Close();
    dc->figureOpen = false;
    return TRUE;
}

// The context with a finished path; null when there is none.
static DeviceContext* WithPath(HDC hdc, DWORD record, std::initializer_list<int> arguments = {}) {
    DeviceContext* dc = Recorded(hdc, record, arguments);
    return dc && dc->pathReady ? dc : nullptr;
}

// Takes the path out of the context.
static Path TakePath(DeviceContext& dc) {
    dc.pathReady = false;
    return std::exchange(dc.path, {});
}

static BOOL DrawPath(HDC hdc, DWORD record, bool filled, bool stroked) {
    DeviceContext* dc = WithPath(hdc, record, {0, 0, -1, -1});
    if (!dc) return FALSE;
    Outline outline = Flatten(TakePath(*dc));
    if (filled) {
        for (Outline::Figure& figure : outline.figures) figure.closed = true;
    }
    FillAndStroke(*dc, outline, filled, stroked);
    return TRUE;
}

BOOL FillPath(HDC dc) {
    return DrawPath(dc, EMR_FILLPATH, true, false);
}
BOOL StrokePath(HDC dc) {
    return DrawPath(dc, EMR_STROKEPATH, false, true);
}
BOOL StrokeAndFillPath(HDC dc) {
    return DrawPath(dc, EMR_STROKEANDFILLPATH, true, true);
}

// Puts straight figures back into the context's path.
static void SetPath(DeviceContext& dc, const Outline& outline) {
    dc.path = {};
    size_t i = 0;
    for (const Outline::Figure& figure : outline.figures) {
        dc.path.MoveTo(outline.points[i++]);
        while (i < figure.end) dc.path.LineTo(outline.points[i++]);
        if (figure.closed) dc.path.Close();
    }
}

BOOL FlattenPath(HDC hdc) {
    DeviceContext* dc = WithPath(hdc, EMR_FLATTENPATH);
    if (dc) SetPath(*dc, Flatten(dc->path));
    return dc != nullptr;
}

BOOL WidenPath(HDC hdc) {
    DeviceContext* dc = WithPath(hdc, EMR_WIDENPATH);
    if (dc) SetPath(*dc, Widen(*dc, Flatten(dc->path)));
    return dc != nullptr;
}

HRGN PathToRegion(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !dc->pathReady) return {};
    return Add<HRGN>(std::make_unique<Region>(AreaInside(Flatten(TakePath(*dc)), dc->now.fillMode)));
}

BOOL SelectClipPath(HDC hdc, int mode) {
    DeviceContext* dc = WithPath(hdc, EMR_SELECTCLIPPATH, {mode});
    if (!dc) return FALSE;
    CombineClip(*dc, AreaInside(Flatten(TakePath(*dc)), dc->now.fillMode), mode);
    return TRUE;
}

int GetPath(HDC hdc, POINT* points, BYTE* types, int size) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || !dc->pathReady) return -1;
    const int count = int(dc->path.points.size());
    if (size == 0) return count;
    if (size < count) return -1;
    const Matrix toLogical = dc->toDevice.Inverse();
    for (int i = 0; i < count; i++) points[i] = Rounded(toLogical(dc->path.points[size_t(i)]));
    std::copy(dc->path.types.begin(), dc->path.types.end(), types);
    return count;
}
