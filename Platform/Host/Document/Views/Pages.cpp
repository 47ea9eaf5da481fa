#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <span>

// A hairline gets a pixel too.
static int PixelsFor(Fixed length, double scale) {
    return std::clamp(int(std::lround(std::min(ToPoints(length) * scale, 1e6))), 1, kLongestSide);
}

static double ScaleToFill(Fixed length, double scale) {
    const int pixels = PixelsFor(length, scale);
    const double points = ToPoints(length);
    if (std::abs(points * scale - pixels) > 0.51) return scale; // a hairline, or cut off
    // Views know their scale to 1/65536 only: up, so that the area reaches the end of the last pixel.
    constexpr double kExactly = 1e-3;
    return std::ceil(pixels / points * kFixedOne - kExactly) / kFixedOne;
}

SIZE PictureSize(const FixedRect& area, const PictureScale& scale) {
    return {PixelsFor(area.right - area.left, scale.h), PixelsFor(area.bottom - area.top, scale.v)};
}

PictureScale ScaleToFill(const FixedRect& area, const PictureScale& scale) {
    return {ScaleToFill(area.right - area.left, scale.h), ScaleToFill(area.bottom - area.top, scale.v)};
}

std::shared_ptr<Surface> Picture(const FixedRect& area, const PictureScale& scale, COLORREF ground,
                                 const std::function<void()>& draw) {
    const SIZE size = PictureSize(area, scale);
    auto surface = std::make_shared<Surface>(size.cx, size.cy);
    FillPicture(surface, ground);
    DrawOnPicture(surface, area, ScaleToFill(area, scale), draw);
    return surface;
}

void FillPicture(const std::shared_ptr<Surface>& picture, COLORREF ground) {
    const HDC context = NewSurfaceDC(picture);
    const HBRUSH brush = CreateSolidBrush(ground);
    const RECT all{0, 0, picture->Width(), picture->Height()};
    FillRect(context, &all, brush);
    DeleteObject(brush);
    DeleteDC(context);
}

void DrawOnPicture(const std::shared_ptr<Surface>& picture, const FixedRect& area, const PictureScale& scale,
                   const std::function<void()>& draw, int rowsAbove, int columnsBefore) {
    const HDC context =
        NewSurfaceDC(picture, {-columnsBefore, -rowsAbove}, {0, 0, picture->Width(), picture->Height()});
    SetAntialiasing(context, State<RenderDefaults>().isSmooth);

    PushDrawingPort(context, 0, 1);
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.SetViewScale(ToFixed(scale.h), ToFixed(scale.v));
    procs.SetViewOrigin({area.top, area.left});
    draw();
    PopDrawingPort(0);
    DeleteDC(context);
}

// Once the user wants to stop, the pixels that are left stay black.
RgbImage ImageOf(const Surface& picture) {
    RgbImage image{picture.Width(), picture.Height(), {}, {}};
    image.opacity.resize(size_t(image.width) * size_t(image.height));
    image.pixels.resize(image.opacity.size() * 3);
    uint8_t *rgb = image.pixels.data(), *opacity = image.opacity.data();
    for (int y = 0; y < image.height && !IsUserCancel(); y++)
        for (const uint32_t pixel : std::span(picture.Row(y), size_t(image.width))) {
            *opacity++ = uint8_t(pixel >> 24);
            const uint32_t color = ColorWithin(pixel);
            for (const int shift : {16, 8, 0}) *rgb++ = uint8_t(color >> shift);
        }
    return image;
}

RgbImage PictureWithOpacity(const FixedRect& area, const PictureScale& scale,
                            const std::function<void()>& draw) {
    const SIZE size = PictureSize(area, scale);
    const auto picture = std::make_shared<Surface>(size.cx, size.cy, Surface::kClear);
    const OwnDrawing apart(CurrentView().purpose.Picture());
    DrawOnPicture(picture, area, ScaleToFill(area, scale), draw);
    return ImageOf(*picture);
}

void DrawPage(const Page& page, const std::function<void(ObjectRef)>& draw) {
    ViewSettings& settings = CurrentView().settings;
    const std::optional<Matrix>& axes = page.document->axes;
    settings.hasAxes = axes.has_value();
    if (axes) settings.axes = *axes;
    const ObjectDrawProcs& procs = CurrentView().objectProcs;
    for (const PageLayer& shown : page.layers) {
        if (!shown.isVisible) continue;
        procs.BeginLayerDrawing(page.reference, shown.layer->number);
        std::vector<ObjectRef> objects; // a module may change the layer while it draws
        for (const Object& object : shown.layer->objects) objects.push_back(object.reference);
        for (const ObjectRef object : objects) draw(object);
        procs.EndLayerDrawing(page.reference, shown.layer->number);
    }
}

void DrawPage(const Page& page) {
    DrawPage(page, DrawObject);
}

FixedRect PageArea(const Page& page) {
    return {0, 0, page.document->height, page.document->width};
}

bool MayReach(ObjectRef reference, const FixedRect& area) {
    constexpr Fixed kThinLine = 16 * kFixedOne; // it gets a pixel, however small the page is drawn
    const Object* object = FindObject(reference);
    if (!object) return false;
    const auto [top, left, bottom, right] = Grown(OuterBounds(*object), kThinLine);
    return left <= area.right && right >= area.left && top <= area.bottom && bottom >= area.top;
}
