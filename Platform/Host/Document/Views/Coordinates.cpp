// Points and lengths of the document, of the view and of its window.
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"

#include <algorithm>
#include <cmath>

static const ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

static int32_t Pixels(double value) {
    return int32_t(std::lround(std::clamp(value, -1e9, 1e9)));
}
static int16_t ShortPixels(double value) {
    return int16_t(std::clamp<int32_t>(Pixels(value), INT16_MIN, INT16_MAX));
}

static Affine FromView() {
    return Inverse(PageToView()).value_or(Affine{});
}

ShortPoint DocumentToViewPoint(ZVFixedPoint point) {
    const PathPoint at = PageToView()(ToPathPoint(point));
    return {ShortPixels(at.y), ShortPixels(at.x)};
}
ZVFixedPoint ViewToDocumentPoint(ShortPoint point) {
    return ToFixedPoint(FromView()({double(point.h), double(point.v)}));
}

static int32_t DocumentToWindowX(Fixed h) {
    return Pixels(PageToView()({ToPoints(h), 0}).x);
}
static int32_t DocumentToWindowY(Fixed v) {
    return Pixels(PageToView()({0, ToPoints(v)}).y);
}

void DocumentToPixelRect(const FixedRect* rect, ShortRect* pixels) {
    const FixedRect mapped = MapRect(PageToView(), *rect);
    *pixels = {ShortPixels(ToPoints(mapped.top)), ShortPixels(ToPoints(mapped.left)),
               ShortPixels(ToPoints(mapped.bottom)), ShortPixels(ToPoints(mapped.right))};
}
void PixelToDocumentRect(const ShortRect* pixels, FixedRect* rect) {
    *rect = MapRect(FromView(),
                    {pixels->top << 16, pixels->left << 16, pixels->bottom << 16, pixels->right << 16});
}

int32_t DocumentUnitsToPixels(Fixed width) {
    return Pixels(ToPoints(width) * ToPoints(Settings().scaleH));
}
int32_t DocumentHeightToPixels(Fixed height) {
    return Pixels(ToPoints(height) * ToPoints(Settings().scaleV));
}
Fixed PixelsToDocumentWidth(int32_t pixels) {
    return ToFixed(pixels / std::max(ToPoints(Settings().scaleH), 1e-4));
}
Fixed PixelsToDocumentHeight(int32_t pixels) {
    return ToFixed(pixels / std::max(ToPoints(Settings().scaleV), 1e-4));
}

static Fixed ViewZoom() {
    return Settings().scaleH;
}

uint8_t ViewPointsNear(ShortPoint first, ShortPoint second) {
    constexpr int reach = 4;
    return std::abs(first.v - second.v) <= reach && std::abs(first.h - second.h) <= reach;
}

static void HandleRectAtViewPoint(ShortPoint point, ShortRect* rect) {
    *rect = {int16_t(point.v - 3), int16_t(point.h - 3), int16_t(point.v + 3), int16_t(point.h + 3)};
}

static void GetDrawingAxesMatrix(uint8_t* active, Matrix* matrix) {
    const Document* document = CurrentDocument();
    *active = document && document->axes;
    if (matrix && *active) *matrix = *document->axes;
}

static void ConvertDoublePoints(const PathPoint* points, int32_t count, ZVFixedPoint* result) {
    for (int32_t i = 0; i < count; i++) result[i] = ToFixedPoint(points[i]);
}

void BuildCoordinates(ViewProcs& procs) {
    procs.DocumentToViewPoint = DocumentToViewPoint;
    procs.ViewToDocumentPoint = ViewToDocumentPoint;
    procs.DocumentToWindowX = DocumentToWindowX;
    procs.DocumentToWindowY = DocumentToWindowY;
    procs.DocumentToPixelRect = DocumentToPixelRect;
    procs.PixelToDocumentRect = PixelToDocumentRect;
    procs.DocumentUnitsToPixels = DocumentUnitsToPixels;
    procs.DocumentHeightToPixels = DocumentHeightToPixels;
    procs.PixelsToDocumentWidth = PixelsToDocumentWidth;
    procs.PixelsToDocumentHeight = PixelsToDocumentHeight;
    procs.ViewZoom = ViewZoom;
    procs.ViewPointsNear = ViewPointsNear;
    procs.HandleRectAtViewPoint = HandleRectAtViewPoint;
    procs.GetDrawingAxesMatrix = GetDrawingAxesMatrix;
    procs.ConvertDoublePoints = ConvertDoublePoints;
}
