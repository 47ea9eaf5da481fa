// Points and lengths of the document, of the view and of its window.
#include "Platform/Host/Views/Device.h"
#include "Platform/Host/Views/Procs.h"
#include "Platform/Host/Views/View.h"

#include <algorithm>
#include <cmath>

namespace {

const ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

int32_t Pixels(double value) {
    return int32_t(std::lround(std::clamp(value, -1e9, 1e9)));
}
int16_t ShortPixels(double value) {
    return int16_t(std::clamp<int32_t>(Pixels(value), INT16_MIN, INT16_MAX));
}

Affine FromView() {
    return Inverse(PageToView()).value_or(Affine{});
}

ShortPoint DocumentToViewPoint(ZVFixedPoint point) {
    const PathPoint at = PageToView()(ToPathPoint(point));
    return {ShortPixels(at.y), ShortPixels(at.x)};
}
ZVFixedPoint ViewToDocumentPoint(ShortPoint point) {
    return ToFixedPoint(FromView()({double(point.h), double(point.v)}));
}
int32_t DocumentToWindowX(Fixed h) {
    return Pixels(PageToView()({ToPoints(h), 0}).x);
}
int32_t DocumentToWindowY(Fixed v) {
    return Pixels(PageToView()({0, ToPoints(v)}).y);
}
Fixed WindowToDocumentX(int32_t pixel) {
    return ToFixed(FromView()({double(pixel), 0}).x);
}
Fixed WindowToDocumentY(int32_t pixel) {
    return ToFixed(FromView()({0, double(pixel)}).y);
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

void MapToDrawingSpace(ZVFixedPoint* point) {
    if (Settings().hasMatrix) *point = MapPoint(ToAffine(Settings().matrix), *point);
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
Fixed ViewZoom() {
    return Settings().scaleH;
}

uint8_t ViewPointsNear(ShortPoint first, ShortPoint second) {
    constexpr int reach = 4;
    return std::abs(first.v - second.v) <= reach && std::abs(first.h - second.h) <= reach;
}

void HandleRectAtViewPoint(ShortPoint point, ShortRect* rect) {
    *rect = {int16_t(point.v - 3), int16_t(point.h - 3), int16_t(point.v + 3), int16_t(point.h + 3)};
}

void ComputeAreaMapping(const FixedRect* area, BoxGeometry* geometry) {
    const ZVFixedPoint extent{area->bottom - area->top, area->right - area->left};
    *geometry = {{0, 0}, extent, extent, {0, 0}, extent};
}

void GetDrawingAxesMatrix(uint8_t* active, Matrix* matrix) {
    const Document* document = CurrentDocument();
    *active = document && document->axes;
    if (matrix && *active) *matrix = *document->axes;
}

void GetViewMatrixInfo(DocumentRef, Matrix* matrix, int32_t values[4]) {
    const ViewSettings& settings = Settings();
    *matrix = settings.axes;
    values[0] = settings.scaleH;
    values[1] = settings.scaleV;
    values[2] = settings.origin.v;
    values[3] = settings.origin.h;
}

void ConvertDoublePoints(const PathPoint* points, int32_t count, ZVFixedPoint* result) {
    for (int32_t i = 0; i < count; i++) result[i] = ToFixedPoint(points[i]);
}

} // namespace

void BuildCoordinates(ViewProcs& procs) {
    procs.DocumentToViewPoint = DocumentToViewPoint;
    procs.ViewToDocumentPoint = ViewToDocumentPoint;
    procs.DocumentToWindowX = DocumentToWindowX;
    procs.DocumentToWindowY = DocumentToWindowY;
    procs.WindowToDocumentX = WindowToDocumentX;
    procs.WindowToDocumentY = WindowToDocumentY;
    procs.DocumentToPixelRect = DocumentToPixelRect;
    procs.PixelToDocumentRect = PixelToDocumentRect;
    procs.MapToDrawingSpace = MapToDrawingSpace;
    procs.DocumentUnitsToPixels = DocumentUnitsToPixels;
    procs.DocumentHeightToPixels = DocumentHeightToPixels;
    procs.PixelsToDocumentWidth = PixelsToDocumentWidth;
    procs.PixelsToDocumentHeight = PixelsToDocumentHeight;
    procs.ViewZoom = ViewZoom;
    procs.ViewPointsNear = ViewPointsNear;
    procs.HandleRectAtViewPoint = HandleRectAtViewPoint;
    procs.ComputeAreaMapping = ComputeAreaMapping;
    procs.GetDrawingAxesMatrix = GetDrawingAxesMatrix;
    procs.GetViewMatrixInfo = GetViewMatrixInfo;
    procs.ConvertDoublePoints = ConvertDoublePoints;
}
