#include "Platform/Windows/Gdi/Regions.h"
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Scan.h"
#include <algorithm>

using namespace gdi;

static RECT Ordered(int left, int top, int right, int bottom) {
    return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
}

static HRGN AddRegion(Area area) {
    return Add<HRGN>(std::make_unique<Region>(std::move(area)));
}

// ---- Making regions

HRGN CreatePolyPolygonRgn(const POINT* points, const int* counts, int polygons, int fillMode) {
    if (!points || !counts || polygons < 1 || (fillMode != ALTERNATE && fillMode != WINDING)) return {};
    Outline outline;
    for (int polygon = 0; polygon < polygons; polygon++) {
        if (counts[polygon] < 2) return {};
        for (int i = 0; i < counts[polygon]; i++, points++) {
            outline.points.push_back({double(points->x), double(points->y)});
        }
        outline.EndFigure(true);
    }
    return AddRegion(AreaInside(outline, fillMode));
}

HRGN CreatePolygonRgn(const POINT* points, int count, int fillMode) {
    return CreatePolyPolygonRgn(points, &count, 1, fillMode);
}

// ---- Regions as data

Area gdi::Transformed(const Area& area, const Matrix& matrix) {
    const std::vector<RECT> rectangles = area.Rectangles();
    if (matrix.IsUpright()) {
        std::vector<RECT> moved;
        for (const RECT& r : rectangles) {
            const POINT a = Rounded(matrix({double(r.left), double(r.top)}));
            const POINT b = Rounded(matrix({double(r.right), double(r.bottom)}));
            moved.push_back(Ordered(a.x, a.y, b.x, b.y));
        }
        return Area(moved);
    }
    Outline outline;
    for (const RECT& r : rectangles) {
        for (const POINT corner :
             {POINT{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}) {
            outline.points.push_back(matrix({double(corner.x), double(corner.y)}));
        }
        outline.EndFigure(true);
    }
    return AreaInside(outline, WINDING);
}

HRGN ExtCreateRegion(const XFORM* transform, DWORD size, const RGNDATA* data) {
    const size_t header = sizeof(RGNDATAHEADER);
    if (!data || size < header || (size - header) / sizeof(RECT) < data->rdh.nCount) return {};
    const auto* first = reinterpret_cast<const RECT*>(data->Buffer);
    const std::vector<RECT> rectangles(first, first + data->rdh.nCount);
    return AddRegion(Transformed(Area(rectangles), transform ? MatrixOf(*transform) : Matrix()));
}

// ---- Working with regions

int CombineRgn(HRGN result, HRGN first, HRGN second, int mode) {
    Region* into = Find<Region>(result);
    const Region* a = Find<Region>(first);
    const Region* b = Find<Region>(second);
    if (!into || !a || mode < RGN_AND || mode > RGN_COPY || (mode != RGN_COPY && !b)) return ERROR_REGION;
    Area combined = a->area;
    if (mode != RGN_COPY) combined.Combine(b->area, mode);
    into->area = std::move(combined);
    return into->area.Complexity();
}

// ---- Drawing regions

static BOOL Draw(HDC hdc, const Area& area, const Brush& brush, int rop2) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    const Area device = Transformed(area, dc->toDevice);
    Painter painter(*dc, brush, rop2);
    if (painter.DrawsNothing()) return TRUE;
    for (const RECT& box : device.Rectangles()) FillBox(painter, box);
    return TRUE;
}

BOOL FillRgn(HDC dc, HRGN handle, HBRUSH hbrush) {
    const Region* region = Find<Region>(handle);
    const Brush* brush = Find<Brush>(hbrush);
    return region && brush && Draw(dc, region->area, *brush, GetROP2(dc));
}

BOOL PaintRgn(HDC hdc, HRGN handle) {
    const Region* region = Find<Region>(handle);
    const DeviceContext* dc = ContextOf(hdc);
    return region && dc && Draw(hdc, region->area, *dc->now.brush, dc->now.rop2);
}

BOOL InvertRgn(HDC dc, HRGN handle) {
    const Region* region = Find<Region>(handle);
    return region && Draw(dc, region->area, *Stock<Brush>(BLACK_BRUSH), R2_NOT);
}

BOOL FrameRgn(HDC dc, HRGN handle, HBRUSH hbrush, int width, int height) {
    const Region* region = Find<Region>(handle);
    const Brush* brush = Find<Brush>(hbrush);
    if (!region || !brush) return FALSE;
    width = Magnitude(width);
    height = Magnitude(height);
    // What stays inside when the region moves by the frame's width in any direction isn't on its edge.
    Area inner = region->area;
    for (const POINT move : {POINT{width, 0}, {-width, 0}, {0, height}, {0, -height}}) {
        Area moved = region->area;
        moved.Move(move.x, move.y);
        inner.Combine(moved, RGN_AND);
    }
    Area edge = region->area;
    edge.Combine(inner, RGN_DIFF);
    return Draw(dc, edge, *brush, GetROP2(dc));
}
