#include "Platform/Windows/Gdi/Regions.h"
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Scan.h"
#include <algorithm>
#include <cstring>
#include <numbers>

using namespace gdi;

static RECT Ordered(int left, int top, int right, int bottom) {
    return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
}

static HRGN AddRegion(Area area) {
    return Add<HRGN>(std::make_unique<Region>(std::move(area)));
}

// ---- Making regions

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return AddRegion(Area(Ordered(left, top, right, bottom)));
}

HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int cornerWidth, int cornerHeight) {
    const RECT r = Ordered(left, top, right, bottom);
    if (IsEmpty(r)) return AddRegion(Area());
    // Half a pixel back, since a pixel stands for a point: the region is then as round on the left as on the
    // right.
    const Vector half{0.5, 0.5}, topLeft{double(r.left), double(r.top)},
        bottomRight{double(r.right), double(r.bottom)};
    Path path;
    AddRoundRectangle(path, topLeft - half, bottomRight - half,
                      {std::abs(double(cornerWidth)), std::abs(double(cornerHeight))});
    return AddRegion(AreaInside(Flatten(path), ALTERNATE));
}

HRGN CreateEllipticRgn(int left, int top, int right, int bottom) {
    return CreateRoundRectRgn(left, top, right, bottom, right - left, bottom - top);
}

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

DWORD GetRegionData(HRGN handle, DWORD size, RGNDATA* data) {
    const Region* region = Find<Region>(handle);
    if (!region) return 0;
    const std::string bytes = DataOf(region->area);
    if (!data) return DWORD(bytes.size());
    if (size < bytes.size()) return 0;
    std::memcpy(data, bytes.data(), bytes.size());
    return DWORD(bytes.size());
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

int GetRgnBox(HRGN handle, RECT* box) {
    const Region* region = Find<Region>(handle);
    if (!region) return ERROR_REGION;
    *box = region->area.Box();
    return region->area.Complexity();
}

BOOL EqualRgn(HRGN first, HRGN second) {
    const Region* a = Find<Region>(first);
    const Region* b = Find<Region>(second);
    return a && b && a->area == b->area;
}

BOOL PtInRegion(HRGN handle, int x, int y) {
    const Region* region = Find<Region>(handle);
    return region && region->area.Holds(x, y);
}

// ---- Drawing regions

static BOOL Draw(HDC hdc, DWORD record, const Area& area, const Brush& brush, int rop2, SIZE frame = {}) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    const Area device = Transformed(area, dc->toDevice);
    if (dc->recorder) {
        dc->recorder->PaintRegion(record, area, &brush, frame);
        dc->Cover(device.Box());
        return TRUE;
    }
    Painter painter(*dc, brush, rop2);
    if (painter.DrawsNothing()) return TRUE;
    for (const RECT& box : device.Rectangles()) FillBox(painter, box);
    return TRUE;
}

BOOL FillRgn(HDC dc, HRGN handle, HBRUSH hbrush) {
    const Region* region = Find<Region>(handle);
    const Brush* brush = Find<Brush>(hbrush);
    return region && brush && Draw(dc, EMR_FILLRGN, region->area, *brush, GetROP2(dc));
}

BOOL PaintRgn(HDC hdc, HRGN handle) {
    const Region* region = Find<Region>(handle);
    const DeviceContext* dc = ContextOf(hdc);
    return region && dc && Draw(hdc, EMR_PAINTRGN, region->area, *dc->now.brush, dc->now.rop2);
}

BOOL InvertRgn(HDC dc, HRGN handle) {
    const Region* region = Find<Region>(handle);
    return region && Draw(dc, EMR_INVERTRGN, region->area, *Stock<Brush>(BLACK_BRUSH), R2_NOT);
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
    return Draw(dc, EMR_FRAMERGN, edge, *brush, GetROP2(dc), {width, height});
}
