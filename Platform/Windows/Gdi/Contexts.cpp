#include "Platform/Windows/Gdi/Contexts.h"
#include "Platform/Windows/Gdi/DeviceContext.h"
#include <algorithm>
#include <cstring>

using namespace gdi;

// ---- Making and keeping contexts

static HDC AddContext(std::unique_ptr<DeviceContext> dc) {
    dc->MappingChanged();
    return Add<HDC>(std::move(dc));
}

static void Aim(DeviceContext& dc, std::shared_ptr<Surface> surface, POINT origin, Area visible) {
    dc.surfacePixels.bits = reinterpret_cast<uint8_t*>(surface->Row(0));
    dc.surfacePixels.stride = ptrdiff_t(surface->Width()) * 4;
    dc.surfacePixels.width = surface->Width();
    dc.surfacePixels.height = surface->Height();
    dc.surfacePixels.opaque = 0xFF000000;
    dc.surface = std::move(surface);
    dc.origin = origin;
    dc.visible = std::move(visible);
    dc.ClipChanged();
}

HDC NewSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, const RECT& visible) {
    auto dc = std::make_unique<DeviceContext>(OBJ_DC);
    Aim(*dc, std::move(surface), origin, Area(visible));
    return AddContext(std::move(dc));
}

void AimSurfaceDC(HDC hdc, std::shared_ptr<Surface> surface, POINT origin, const Area& visible) {
    if (DeviceContext* dc = ContextOf(hdc)) Aim(*dc, std::move(surface), origin, visible);
}

HDC NewSurfaceDC(std::shared_ptr<Surface> surface) {
    const RECT all{0, 0, surface->Width(), surface->Height()};
    return NewSurfaceDC(std::move(surface), {0, 0}, all);
}

void SetAntialiasing(HDC hdc, bool on) {
    if (DeviceContext* dc = ContextOf(hdc)) dc->antialiased = on;
}

bool IsAntialiased(HDC hdc) {
    const DeviceContext* dc = ContextOf(hdc);
    return dc && dc->antialiased;
}

HDC CreateCompatibleDC(HDC) {
    auto dc = std::make_unique<DeviceContext>(OBJ_MEMDC);
    dc->now.bitmap = StockBitmap();
    return AddContext(std::move(dc));
}

HDC CreateDCA(const char* driver, const char*, const char*, const void*) {
    if (!driver || strcasecmp(driver, "DISPLAY") != 0) return {};
    return AddContext(std::make_unique<DeviceContext>(OBJ_DC));
}

BOOL DeleteDC(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    RemoveObject(*dc);
    return TRUE;
}

int SaveDC(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return 0;
    dc->saved.push_back(dc->now);
    return int(dc->saved.size());
}

BOOL RestoreDC(HDC hdc, int saved) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    const int count = int(dc->saved.size());
    const int place = saved < 0 ? count + saved : saved - 1;
    if (saved == 0 || place < 0 || place >= count) return FALSE;
    dc->now = dc->saved[size_t(place)];
    dc->saved.erase(dc->saved.begin() + place, dc->saved.end());
    dc->MappingChanged();
    dc->ClipChanged();
    return TRUE;
}

BOOL GdiFlush() {
    return TRUE;
}

// ---- Selecting objects

static HGDIOBJ SelectBitmap(DeviceContext& dc, Bitmap& bitmap) {
    const HDC hdc(dc.number);
    const bool isElsewhere = bitmap.uses > 0 && !bitmap.stock && bitmap.selectedInto != hdc;
    if (dc.kind != OBJ_MEMDC || isElsewhere) return {};
    const HGDIOBJ old = dc.now.bitmap.As<HGDIOBJ>();
    dc.now.bitmap = &bitmap;
    bitmap.selectedInto = hdc;
    dc.ClipChanged();
    return old;
}

template <class T> static HGDIOBJ Exchange(Selected<T>& place, Object& object) {
    const HGDIOBJ old = place.template As<HGDIOBJ>();
    place = static_cast<T*>(&object);
    return old;
}

HGDIOBJ SelectObject(HDC hdc, HGDIOBJ handle) {
    DeviceContext* dc = ContextOf(hdc);
    Object* object = FindObject(handle);
    if (!dc || !object) return {};
    switch (object->kind) {
    case OBJ_PEN:
    case OBJ_EXTPEN:
        return Exchange(dc->now.pen, *object);
    case OBJ_BRUSH:
        return Exchange(dc->now.brush, *object);
    case OBJ_FONT:
        return Exchange(dc->now.font, *object);
    case OBJ_BITMAP:
        return SelectBitmap(*dc, static_cast<Bitmap&>(*object));
    case OBJ_REGION:
        return HGDIOBJ(uint32_t(SelectClipRgn(hdc, HRGN(handle))));
    }
    return {};
}

HGDIOBJ GetCurrentObject(HDC hdc, UINT kind) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return {};
    switch (kind) {
    case OBJ_PEN:
    case OBJ_EXTPEN:
        return dc->now.pen.As<HGDIOBJ>();
    case OBJ_BRUSH:
        return dc->now.brush.As<HGDIOBJ>();
    case OBJ_FONT:
        return dc->now.font.As<HGDIOBJ>();
    case OBJ_PAL:
        return dc->now.palette.As<HGDIOBJ>();
    case OBJ_BITMAP:
        return dc->now.bitmap.As<HGDIOBJ>();
    }
    return {};
}

// ---- Colours and modes

// Changes a setting and answers the old value; failure when there is no context.
template <class T> static T Set(HDC hdc, T Settings::*setting, T value, T failure) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return failure;
    return std::exchange(dc->now.*setting, value);
}

template <class T> static T Get(HDC hdc, T Settings::*setting, T failure) {
    const DeviceContext* dc = ContextOf(hdc);
    return dc ? dc->now.*setting : failure;
}

// A mode from 1 on; others are refused.
static int SetMode(HDC hdc, int Settings::*setting, int mode, int last) {
    return mode >= 1 && mode <= last ? Set(hdc, setting, mode, 0) : 0;
}

COLORREF SetTextColor(HDC dc, COLORREF color) {
    return Set(dc, &Settings::textColor, color, CLR_INVALID);
}
COLORREF GetTextColor(HDC dc) {
    return Get(dc, &Settings::textColor, CLR_INVALID);
}
COLORREF SetBkColor(HDC dc, COLORREF color) {
    return Set(dc, &Settings::backColor, color, CLR_INVALID);
}
int SetBkMode(HDC dc, int mode) {
    return SetMode(dc, &Settings::backMode, mode, OPAQUE);
}
int SetROP2(HDC dc, int mode) {
    return SetMode(dc, &Settings::rop2, mode, R2_WHITE);
}
int GetROP2(HDC dc) {
    return Get(dc, &Settings::rop2, 0);
}
int SetPolyFillMode(HDC dc, int mode) {
    return SetMode(dc, &Settings::fillMode, mode, WINDING);
}
int SetStretchBltMode(HDC dc, int mode) {
    return SetMode(dc, &Settings::stretchMode, mode, HALFTONE);
}
UINT SetTextAlign(HDC dc, UINT align) {
    return Set(dc, &Settings::textAlign, align, GDI_ERROR);
}
BOOL SetMiterLimit(HDC hdc, float limit, float* old) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !(limit >= 1)) return FALSE;
    if (old) *old = dc->now.miterLimit;
    dc->now.miterLimit = limit;
    return TRUE;
}
