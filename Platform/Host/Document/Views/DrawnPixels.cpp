#include "Platform/Host/Document/Views/DrawnPixels.h"

#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>
#include <cmath>

static std::shared_ptr<Surface> CopyPixels(HDC context, const PixelRect& place) {
    const auto pixels = std::make_shared<Surface>(place.right - place.left, place.bottom - place.top);
    const HDC copy = NewSurfaceDC(pixels);
    BitBlt(copy, 0, 0, pixels->Width(), pixels->Height(), context, place.left, place.top, SRCCOPY);
    DeleteDC(copy);
    return pixels;
}

bool DrawsPixels(const View& view) {
    return view.settings.context && view.drawProcs.DrawViewPolygons == standardDrawProcs.DrawViewPolygons &&
           view.drawProcs.DrawViewImage == standardDrawProcs.DrawViewImage;
}

FixedRect AreaOfPixels(const PixelRect& pixels, const ViewSettings& settings) {
    const auto point = [](int32_t pixel, Fixed origin, Fixed scale) {
        return ToFixed(ToPoints(origin) + pixel / ToPoints(std::max(scale, 1)));
    };
    const ZVFixedPoint origin = settings.origin;
    return {point(pixels.top, origin.v, settings.scaleV), point(pixels.left, origin.h, settings.scaleH),
            point(pixels.bottom, origin.v, settings.scaleV), point(pixels.right, origin.h, settings.scaleH)};
}

PixelRect PixelsOfArea(const FixedRect& area, const ViewSettings& settings) {
    const auto pixel = [](Fixed at, Fixed origin, Fixed scale) {
        return int32_t(std::lround((ToPoints(at) - ToPoints(origin)) * ToPoints(scale)));
    };
    const ZVFixedPoint origin = settings.origin;
    return {pixel(area.top, origin.v, settings.scaleV), pixel(area.left, origin.h, settings.scaleH),
            pixel(area.bottom, origin.v, settings.scaleV), pixel(area.right, origin.h, settings.scaleH)};
}

std::optional<FixedRect> SeenArea(const View& view) {
    const ViewSettings& settings = view.settings;
    if (settings.hasAxes) return std::nullopt;
    if (const std::optional<PixelRect> page = ExportedArea()) return AreaOfPixels(*page, settings);
    RECT clip{};
    if (HandsImagesOn(view) || !settings.context || GetClipBox(settings.context, &clip) == ERROR_REGION)
        return std::nullopt;
    return AreaOfPixels({clip.top, clip.left, clip.bottom, clip.right}, settings);
}

// Large pages have more pixels than a Fixed can count.
PixelRect ShownPixels(const FixedRect& area, const ViewSettings& settings) {
    const auto pixel = [](double place) { return int32_t(std::llround(place * kFixedOne) >> 16); };
    const Affine toDevice = ToDevice(settings);
    PixelRect box{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Fixed v : {area.top, area.bottom})
        for (const Fixed h : {area.left, area.right}) {
            const PathPoint corner = toDevice(ToPathPoint({v, h}));
            const int32_t x = pixel(corner.x), y = pixel(corner.y);
            box = {std::min(box.top, y - 1), std::min(box.left, x - 1), std::max(box.bottom, y + 2),
                   std::max(box.right, x + 2)};
        }
    RECT clip{};
    GetClipBox(settings.context, &clip);
    return Intersect({clip.top, clip.left, clip.bottom, clip.right}, box);
}

void DrawOnPixels(const PixelRect& place, const std::function<void()>& draw, const LevelsOfPixels& levels) {
    if (IsEmpty(place)) return;
    const HDC context = CurrentView().settings.context;
    const std::shared_ptr<Surface> below = CopyPixels(context, place);
    const int saved = SaveDC(context);
    IntersectClipRect(context, place.left, place.top, place.right, place.bottom);
    draw();
    const std::shared_ptr<Surface> drawn = CopyPixels(context, place);
    const std::vector<uint8_t> shown = levels(*drawn);
    for (size_t i = 0; i < shown.size(); i++)
        drawn->Row(0)[i] = MixPixels(below->Row(0)[i], drawn->Row(0)[i], shown[i]);
    const HDC copy = NewSurfaceDC(drawn);
    BitBlt(context, place.left, place.top, drawn->Width(), drawn->Height(), copy, 0, 0, SRCCOPY);
    DeleteDC(copy);
    RestoreDC(context, saved);
}

std::shared_ptr<Surface> DrawnApart(const PixelRect& place, bool isSmooth,
                                    const std::function<void()>& draw) {
    const int32_t width = place.right - place.left, height = place.bottom - place.top;
    const auto picture = std::make_shared<Surface>(width, height, Surface::kClear);
    const HDC context = NewSurfaceDC(picture, {-place.left, -place.top}, {0, 0, width, height});
    SetAntialiasing(context, isSmooth);
    PushDrawingPort(context, 1, 0);
    draw();
    PopDrawingPort(0);
    DeleteDC(context);
    return picture;
}
