// Paths that a context collects.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"
#include "Platform/Windows/Gdi/Scan.h"
#include "Platform/Windows/Gdi/Stroke.h"
#include <algorithm>

using namespace gdi;

BOOL BeginPath(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    dc->path = {};
    dc->pathOpen = true;
    dc->pathReady = dc->figureOpen = false;
    return TRUE;
}

BOOL EndPath(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !dc->pathOpen) return FALSE;
    dc->pathOpen = false;
    dc->pathReady = true;
    return TRUE;
}

BOOL AbortPath(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    dc->path = {};
    dc->pathOpen = dc->pathReady = false;
    return TRUE;
}

BOOL CloseFigure(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !dc->pathOpen) return FALSE;
    if (dc->figureOpen) dc->path.Close();
    dc->figureOpen = false;
    return TRUE;
}

// The context with a finished path; null when there is none.
static DeviceContext* WithPath(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    return dc && dc->pathReady ? dc : nullptr;
}

// Takes the path out of the context.
static Path TakePath(DeviceContext& dc) {
    dc.pathReady = false;
    return std::exchange(dc.path, {});
}

// Where a path must lie to be seen; none for dashes, whose places depend on the whole of it.
static std::optional<RECT> SeenArea(DeviceContext& dc, bool isStroked) {
    if (isStroked && !PenDashes(dc, true).empty()) return {};
    const int reach =
        isStroked ? int(std::min(PenWidth(dc) * std::max(dc.now.miterLimit, 2.0F), 1e6)) + 2 : 2;
    const RECT box = Moved(dc.VisibleClip().Box(), -dc.origin.x, -dc.origin.y);
    return RECT{box.left - reach, box.top - reach, box.right + reach, box.bottom + reach};
}

static BOOL DrawPath(HDC hdc, bool filled, bool stroked) {
    DeviceContext* dc = WithPath(hdc);
    if (!dc) return FALSE;
    Outline outline = Flatten(TakePath(*dc), SeenArea(*dc, stroked));
    if (filled) {
        for (Outline::Figure& figure : outline.figures) figure.closed = true;
    }
    FillAndStroke(*dc, outline, filled, stroked);
    return TRUE;
}

BOOL FillPath(HDC dc) {
    return DrawPath(dc, true, false);
}
BOOL StrokePath(HDC dc) {
    return DrawPath(dc, false, true);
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
    DeviceContext* dc = WithPath(hdc);
    if (dc) SetPath(*dc, Flatten(dc->path));
    return dc != nullptr;
}

BOOL WidenPath(HDC hdc) {
    DeviceContext* dc = WithPath(hdc);
    if (dc) SetPath(*dc, Widen(*dc, Flatten(dc->path)));
    return dc != nullptr;
}

HRGN PathToRegion(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !dc->pathReady) return {};
    return Add<HRGN>(std::make_unique<Region>(AreaInside(Flatten(TakePath(*dc)), dc->now.fillMode)));
}

const Path* gdi::FinishedPath(HDC hdc) {
    const DeviceContext* dc = ContextOf(hdc);
    return dc && dc->pathReady ? &dc->path : nullptr;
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
