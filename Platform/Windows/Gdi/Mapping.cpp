// Mapping modes, origins and world transforms.
#include "Platform/Windows/Gdi/DeviceContext.h"
#include <cmath>

using namespace gdi;

// How many units the screen is wide and high in the modes with a fixed scale.
static SIZE ScreenUnits(int mode) {
    const SIZE mm = kScreenMillimeters;
    const int width = kScreenPixels.cx / kPixelsPerInch, height = kScreenPixels.cy / kPixelsPerInch;
    switch (mode) {
    case MM_HIMETRIC:
        return {mm.cx * 100, mm.cy * 100};
    case MM_LOENGLISH:
        return {width * 100, height * 100};
    case MM_HIENGLISH:
        return {width * 1000, height * 1000};
    case MM_TWIPS:
        return {width * 1440, height * 1440};
    default:
        return {mm.cx * 10, mm.cy * 10};
    }
}

int SetMapMode(HDC hdc, int mode) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || mode < MM_TEXT || mode > MM_ANISOTROPIC) return 0;
    Mapping& mapping = dc->now.mapping;
    const int old = std::exchange(mapping.mode, mode);
    if (mode == MM_TEXT) {
        mapping.windowExtent = mapping.viewportExtent = {1, 1};
    } else if (mode != MM_ANISOTROPIC && mode != old) {
        mapping.windowExtent = ScreenUnits(mode);
        mapping.viewportExtent = {kScreenPixels.cx, -kScreenPixels.cy};
    }
    dc->MappingChanged();
    return old;
}

// ---- Origins and extents

template <class T> static BOOL Get(HDC hdc, T Mapping::*field, T* value) {
    const DeviceContext* dc = ContextOf(hdc);
    if (dc) *value = dc->now.mapping.*field;
    return dc != nullptr;
}

template <class T> static BOOL Set(HDC hdc, T Mapping::*field, T value, T* old) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    T& place = dc->now.mapping.*field;
    if (old) *old = place;
    place = value;
    dc->MappingChanged();
    return TRUE;
}

// In MM_ISOTROPIC the viewport shrinks in one direction until both axes have one scale.
static void MakeIsotropic(Mapping& mapping) {
    SIZE& viewport = mapping.viewportExtent;
    const double x = std::abs(double(viewport.cx) / mapping.windowExtent.cx);
    const double y = std::abs(double(viewport.cy) / mapping.windowExtent.cy);
    const auto scaled = [](int extent, double by) {
        const int size = std::max(1, Round(Magnitude(extent) * by));
        return extent < 0 ? -size : size;
    };
    if (x > y) {
        viewport.cx = scaled(viewport.cx, y / x);
    } else if (y > x) {
        viewport.cy = scaled(viewport.cy, x / y);
    }
}

// Extents change in the two free modes only; elsewhere the call succeeds without effect.
static BOOL SetExtent(HDC hdc, SIZE Mapping::*field, SIZE extent, SIZE* old) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    Mapping& mapping = dc->now.mapping;
    if (old) *old = mapping.*field;
    if (mapping.mode < MM_ISOTROPIC) return TRUE;
    if (extent.cx == 0 || extent.cy == 0) return FALSE;
    mapping.*field = extent;
    if (mapping.mode == MM_ISOTROPIC) MakeIsotropic(mapping);
    dc->MappingChanged();
    return TRUE;
}

static BOOL ScaleExtent(HDC hdc, SIZE Mapping::*field, int xTimes, int xBy, int yTimes, int yBy, SIZE* old) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || xBy == 0 || yBy == 0) return FALSE;
    const SIZE& extent = dc->now.mapping.*field;
    const int64_t width = int64_t(extent.cx) * xTimes / xBy, height = int64_t(extent.cy) * yTimes / yBy;
    return SetExtent(hdc, field, {int(width), int(height)}, old);
}

BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* old) {
    return Set(dc, &Mapping::windowOrigin, {x, y}, old);
}
BOOL GetWindowOrgEx(HDC dc, POINT* origin) {
    return Get(dc, &Mapping::windowOrigin, origin);
}
BOOL OffsetWindowOrgEx(HDC dc, int dx, int dy, POINT* old) {
    POINT origin;
    return GetWindowOrgEx(dc, &origin) && SetWindowOrgEx(dc, origin.x + dx, origin.y + dy, old);
}
BOOL SetWindowExtEx(HDC dc, int width, int height, SIZE* old) {
    return SetExtent(dc, &Mapping::windowExtent, {width, height}, old);
}
BOOL ScaleWindowExtEx(HDC dc, int xTimes, int xBy, int yTimes, int yBy, SIZE* old) {
    return ScaleExtent(dc, &Mapping::windowExtent, xTimes, xBy, yTimes, yBy, old);
}

BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* old) {
    return Set(dc, &Mapping::viewportOrigin, {x, y}, old);
}
BOOL GetViewportOrgEx(HDC dc, POINT* origin) {
    return Get(dc, &Mapping::viewportOrigin, origin);
}
BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* old) {
    POINT origin;
    return GetViewportOrgEx(dc, &origin) && SetViewportOrgEx(dc, origin.x + dx, origin.y + dy, old);
}
BOOL SetViewportExtEx(HDC dc, int width, int height, SIZE* old) {
    return SetExtent(dc, &Mapping::viewportExtent, {width, height}, old);
}
BOOL ScaleViewportExtEx(HDC dc, int xTimes, int xBy, int yTimes, int yBy, SIZE* old) {
    return ScaleExtent(dc, &Mapping::viewportExtent, xTimes, xBy, yTimes, yBy, old);
}

// ---- World transforms

int SetGraphicsMode(HDC hdc, int mode) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || (mode != GM_COMPATIBLE && mode != GM_ADVANCED)) return 0;
    // The transform must be gone before the mode in which there is one can end.
    const Matrix& m = dc->now.mapping.world;
    const bool isIdentity = m.IsUpright() && m.xx == 1 && m.yy == 1 && m.dx == 0 && m.dy == 0;
    if (mode == GM_COMPATIBLE && !isIdentity) return 0;
    const int old = std::exchange(dc->now.mapping.graphicsMode, mode);
    dc->MappingChanged();
    return old;
}

static BOOL ChangeWorld(HDC hdc, const Matrix& world) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || dc->now.mapping.graphicsMode != GM_ADVANCED || world.Determinant() == 0) return FALSE;
    dc->now.mapping.world = world;
    dc->MappingChanged();
    return TRUE;
}

BOOL ModifyWorldTransform(HDC hdc, const XFORM* transform, DWORD how) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc || how < MWT_IDENTITY || how > MWT_RIGHTMULTIPLY || (how != MWT_IDENTITY && !transform))
        return FALSE;
    const Matrix change = transform ? MatrixOf(*transform) : Matrix();
    const Matrix& old = dc->now.mapping.world;
    const Matrix world = how == MWT_IDENTITY       ? Matrix()
                         : how == MWT_LEFTMULTIPLY ? change * old
                                                   : old * change;
    return ChangeWorld(hdc, world);
}

// ---- Points

static BOOL Convert(HDC hdc, POINT* points, int count, bool toDevice) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return FALSE;
    const Matrix matrix = toDevice ? dc->toDevice : dc->toDevice.Inverse();
    for (int i = 0; i < count; i++) points[i] = Rounded(matrix({double(points[i].x), double(points[i].y)}));
    return TRUE;
}

BOOL LPtoDP(HDC dc, POINT* points, int count) {
    return Convert(dc, points, count, true);
}
BOOL DPtoLP(HDC dc, POINT* points, int count) {
    return Convert(dc, points, count, false);
}
