#include "TOOLPROJ/Extrude/Palette/Previews.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Extrude/Drawing/Render.h"
#include "TOOLPROJ/Extrude/Drawing/View.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Record/Building.h"
#include "TOOLPROJ/Extrude/Shading/HostColors.h"

#include <algorithm>
#include <cmath>

namespace extrude {
namespace {
constexpr int32_t kFirstStylePicture = 250, kCrossCursor = 5, kSampleSteps = 10;

// The view draws into it while it lives; then it goes to the item at once. Without memory for it the view
// draws straight into the item.
class OffscreenPreviewBuffer {
public:
    OffscreenPreviewBuffer(HDC item, const ShortRect& area) : item(item), area(area) {
        FixedRect frame;
        host->RectToFixedRect(&area, &frame);
        host->PushDrawingPort(item, 0, 1);
        if (host->NewOffscreen(&frame, 0, &offscreen) == kNoError) host->LockOffscreen(offscreen);
    }
    OffscreenPreviewBuffer(const OffscreenPreviewBuffer&) = delete;
    OffscreenPreviewBuffer& operator=(const OffscreenPreviewBuffer&) = delete;
    ~OffscreenPreviewBuffer() {
        if (offscreen) {
            BitBlt(item, area.left, area.top, area.right - area.left, area.bottom - area.top,
                   host->GetOffscreenContext(offscreen), 0, 0, SRCCOPY);
            host->UnlockOffscreen(offscreen);
            host->DisposeOffscreen(offscreen);
        }
        host->PopDrawingPort(1);
    }

private:
    HDC item;
    ShortRect area;
    OffscreenRef offscreen;
};

ShortRect Inset(const ShortRect& rect, int topLeft, int bottomRight) {
    return {int16_t(rect.top + topLeft), int16_t(rect.left + topLeft), int16_t(rect.bottom - bottomRight),
            int16_t(rect.right - bottomRight)};
}

// Three quarters of a circle, turned into a ring.
Solid MakePreviewProfile() {
    constexpr int kPoints = 12;
    Contour points;
    for (int i = 0; i < kPoints; ++i) {
        const double angle = Radians(30 + 270.0 * i / (kPoints - 1));
        points.push_back({ToFixed(std::sin(angle)), ToFixed(std::cos(angle))});
    }
    return BuildRecordFromPoints(points, {.axisDistance = 2, .steps = kSampleSteps});
}

void RenderLightingSample(const FixedRect& area) {
    Solid sample = MakePreviewProfile();
    ExtrudeParameters parameters = moduleState.parameters;
    parameters.steps = kSampleSteps;
    WriteParameters(parameters, sample.header, &sample.paths.front().record.revolution);
    sample.header.view.size = {40, 30, 30};
    ResetView(sample.header.view, &area);
    RenderRecordPaths(sample);
}

// So that the handle is always seen whole.
ScreenPoint KeptInside(ScreenPoint light) {
    return {std::clamp(light.x, 0.06, 0.94), std::clamp(light.y, 0.07, 0.92)};
}

ScreenPoint LightPosition() {
    return {moduleState.parameters.light.position.x, moduleState.parameters.light.position.y};
}

// The rectangle around a place in an area, from and to the given pixels beside it.
ShortRect SquareAt(ScreenPoint place, const ShortRect& area, int from, int to) {
    const auto pixel = [](int low, int high, double part) {
        return int16_t(ToFixed(low + (high - low) * part) >> 16);
    };
    const int16_t v = pixel(area.top, area.bottom, place.y), h = pixel(area.left, area.right, place.x);
    return Inset({v, h, v, h}, from, -to);
}

void FillWith(RGBColor color, int32_t kind, const ShortRect& rect) {
    const ColorSpec spec = HostColorOf(color);
    FixedRect area;
    host->RectToFixedRect(&rect, &area);
    ViewProcedures().SetViewFill(kFillColor, &spec, sizeof spec, nullptr);
    ViewProcedures().DrawViewRect(kind, &area);
}

void DrawLightHandle(const ShortRect& area) {
    UseThinPen();
    UsePenColor({0, 0, 0});
    FillWith({0xafaf, 0xafaf, 0xafaf}, kDrawFrameAndFill, SquareAt(KeptInside(LightPosition()), area, -3, 3));
}

bool HitLightHandle(const DialogMouse& mouse) {
    const ShortRect square = SquareAt(LightPosition(), mouse.bounds, -4, 6);
    return host->PointInRect(mouse.point, &square);
}

ScreenPoint LightPositionAtPoint(const ShortRect& item, ShortPoint point) {
    return KeptInside({RatioOf(point.h - item.left, item.right - item.left),
                       RatioOf(point.v - item.top, item.bottom - item.top)});
}

void MoveLight(const ShortRect& item, ShortPoint point) {
    const ScreenPoint place = LightPositionAtPoint(item, point);
    moduleState.parameters.light.position.x = place.x;
    moduleState.parameters.light.position.y = place.y;
    RedrawLightingPreview();
    host->DrawDialogItem(moduleState.paletteDialog, kPreviewItem);
}

void TrackLightHandle(const DialogMouse& mouse) {
    SetCapture(host->GetDialogItemWindow(moduleState.paletteDialog, kPreviewItem));
    host->SetCursorShape(kCrossCursor);
    ShortPoint before = mouse.point, now;
    for (bool isDown = true; isDown; before = now) {
        isDown = host->IsMouseStillDown();
        host->GetMousePosition(&now);
        host->ConvertPointToItem(moduleState.paletteDialog, kPreviewItem, &now);
        if (now.v != before.v || now.h != before.h) MoveLight(mouse.bounds, now);
    }
    ReleaseCapture();
}
} // namespace

void DrawStylePicture(const DialogDrawing& item) {
    const int16_t style = moduleState.parameters.style;
    const ShortRect inside = Inset(item.bounds, 1, 1);
    host->FillRectangle(item.dc, &item.bounds, nullptr, kColorGround);
    host->DrawFrameRect(item.dc, &item.bounds);
    if (style >= kParallel && style <= kSweep)
        host->DrawResourceBitmapInRect(item.dc, &inside, moduleInstance,
                                       kFirstStylePicture + style - kParallel, SRCCOPY);
}

void DrawLightingPreview(const DialogDrawing& item) {
    host->DrawFrameRect(item.dc, &item.bounds);
    const ShortRect area = Inset(item.bounds, 5, 4);
    FixedRect frame;
    host->RectToFixedRect(&area, &frame);
    const OffscreenPreviewBuffer buffer(item.dc, area);
    FillWith({0xffff, 0xffff, 0xffff}, kDrawFill, area);
    RenderLightingSample(frame);
    DrawLightHandle(area);
}

void PointAtLight(const DialogMouse& mouse) {
    if (HitLightHandle(mouse)) host->SetCursorShape(kCrossCursor);
}

void PressLight(const DialogMouse& mouse) {
    HitLightHandle(mouse) ? TrackLightHandle(mouse) : MoveLight(mouse.bounds, mouse.point);
    ShowLightFields();
}
} // namespace extrude
