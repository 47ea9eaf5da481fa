#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>

std::shared_ptr<Surface> Picture(const FixedRect& area, double scale, COLORREF ground,
                                 const std::function<void()>& draw) {
    const auto pixels = [&](Fixed length) {
        return std::clamp(int(std::ceil(ToPoints(length) * scale - 0.01)), 1, kLongestSide);
    };
    const int width = pixels(area.right - area.left), height = pixels(area.bottom - area.top);
    auto surface = std::make_shared<Surface>(width, height);
    const HDC context = NewSurfaceDC(surface);
    const HBRUSH brush = CreateSolidBrush(ground);
    const RECT all{0, 0, width, height};
    FillRect(context, &all, brush);
    DeleteObject(brush);
    DeleteDC(context);
    DrawOnPicture(surface, area, scale, draw);
    return surface;
}

void DrawOnPicture(const std::shared_ptr<Surface>& picture, const FixedRect& area, double scale,
                   const std::function<void()>& draw) {
    const HDC context = NewSurfaceDC(picture);
    SetAntialiasing(context, State<RenderDefaults>().isSmooth);

    host->PushDrawingPort(context, 0, 1);
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.SetViewScale(ToFixed(scale), ToFixed(scale));
    procs.SetViewOrigin({area.top, area.left});
    draw();
    host->PopDrawingPort(0);
    DeleteDC(context);
}

// What shows differently on white and on black lets the ground through.
RgbImage PictureWithOpacity(const FixedRect& area, double scale, const std::function<void()>& draw) {
    host->BeginOffscreenDrawing();
    const std::shared_ptr<Surface> onWhite = Picture(area, scale, 0xffffff, draw);
    const std::shared_ptr<Surface> onBlack = Picture(area, scale, 0, draw);
    host->EndOffscreenDrawing(0);
    RgbImage image{onWhite->Width(), onWhite->Height(), {}, {}};
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++) {
            const uint32_t white = onWhite->Row(y)[x], black = onBlack->Row(y)[x];
            const int opacity = 255 - std::clamp(int(white >> 8 & 0xff) - int(black >> 8 & 0xff), 0, 255);
            image.opacity.push_back(uint8_t(opacity));
            for (const int shift : {16, 8, 0}) {
                const int premultiplied = int(black >> shift & 0xff);
                image.pixels.push_back(opacity ? uint8_t(std::min(255, premultiplied * 255 / opacity)) : 255);
            }
        }
    return image;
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

RgbImage PictureOnPaper(const FixedRect& area, double scale, const Document& document,
                        const std::function<void()>& draw) {
    return PictureOn(area, scale, ColorOf(document.paperColor), draw);
}

RgbImage PictureOn(const FixedRect& area, double scale, COLORREF ground, const std::function<void()>& draw) {
    const std::shared_ptr<Surface> picture = Picture(area, scale, ground, draw);
    RgbImage image{picture->Width(), picture->Height(), {}, {}};
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++)
            for (const int shift : {16, 8, 0}) image.pixels.push_back(uint8_t(picture->Row(y)[x] >> shift));
    return image;
}

void DrawPage(const Page& page) {
    DrawPage(page, host->DrawObject);
}

FixedRect PageArea(const Page& page) {
    return {0, 0, page.document->height, page.document->width};
}
