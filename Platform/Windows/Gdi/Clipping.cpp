// Clip regions of contexts.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"

using namespace gdi;

// Without a clip region, all that the context can show stands in for it.
static Area VisibleArea(DeviceContext& dc) {
    Area area(dc.VisibleClip().Rectangles());
    area.Move(-dc.origin.x, -dc.origin.y);
    return area;
}

int gdi::CombineClip(DeviceContext& dc, const Area& area, int mode) {
    if (mode == RGN_COPY) {
        dc.now.clip = area;
    } else {
        if (!dc.now.clip) dc.now.clip = VisibleArea(dc);
        dc.now.clip->Combine(area, mode);
    }
    dc.ClipChanged();
    return dc.now.clip->Complexity();
}

int SelectClipRgn(HDC dc, HRGN region) {
    return ExtSelectClipRgn(dc, region, RGN_COPY);
}

int ExtSelectClipRgn(HDC hdc, HRGN handle, int mode) {
    DeviceContext* dc = ContextOf(hdc);
    const Region* region = Find<Region>(handle);
    if (!dc || mode < RGN_AND || mode > RGN_COPY || (!region && (handle || mode != RGN_COPY)))
        return ERROR_REGION;
    if (region) return CombineClip(*dc, region->area, mode);
    dc->now.clip.reset();
    dc->ClipChanged();
    return SIMPLEREGION;
}

int IntersectClipRect(HDC hdc, int left, int top, int right, int bottom) {
    DeviceContext* dc = ContextOf(hdc);
    return dc ? CombineClip(*dc, Area(DeviceBox(*dc, {left, top, right, bottom})), RGN_AND) : ERROR_REGION;
}

int ExcludeClipRect(HDC hdc, int left, int top, int right, int bottom) {
    DeviceContext* dc = ContextOf(hdc);
    return dc ? CombineClip(*dc, Area(DeviceBox(*dc, {left, top, right, bottom})), RGN_DIFF) : ERROR_REGION;
}

int OffsetClipRgn(HDC hdc, int dx, int dy) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return ERROR_REGION;
    if (!dc->now.clip) return SIMPLEREGION;
    const POINT move = Rounded(dc->toDevice.Turned({double(dx), double(dy)}));
    dc->now.clip->Move(move.x, move.y);
    dc->ClipChanged();
    return dc->now.clip->Complexity();
}

std::optional<std::vector<RECT>> gdi::ClipRectangles(HDC hdc) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || !dc->now.clip) return {};
    return dc->now.clip->Rectangles();
}

int GetClipBox(HDC hdc, RECT* box) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return ERROR_REGION;
    const Area area = VisibleArea(*dc);
    *box = area.Box();
    DPtoLP(hdc, reinterpret_cast<POINT*>(box), 2);
    return area.Complexity();
}
