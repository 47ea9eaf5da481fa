#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>

SIZE PictureSize(const FixedRect& area, double scale) {
    const auto pixels = [&](Fixed length) {
        return std::clamp(int(std::ceil(ToPoints(length) * scale - 0.01)), 1, kLongestSide);
    };
    return {pixels(area.right - area.left), pixels(area.bottom - area.top)};
}

std::shared_ptr<Surface> Picture(const FixedRect& area, double scale, COLORREF ground,
                                 const std::function<void()>& draw) {
    const SIZE size = PictureSize(area, scale);
    auto surface = std::make_shared<Surface>(size.cx, size.cy);
    FillPicture(surface, ground);
    DrawOnPicture(surface, area, scale, draw);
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

void DrawOnPicture(const std::shared_ptr<Surface>& picture, const FixedRect& area, double scale,
                   const std::function<void()>& draw, int rowsAbove, int columnsBefore) {
    const HDC context =
        NewSurfaceDC(picture, {-columnsBefore, -rowsAbove}, {0, 0, picture->Width(), picture->Height()});
    SetAntialiasing(context, State<RenderDefaults>().isSmooth);

    PushDrawingPort(context, 0, 1);
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.SetViewScale(ToFixed(scale), ToFixed(scale));
    procs.SetViewOrigin({area.top, area.left});
    draw();
    PopDrawingPort(0);
    DeleteDC(context);
}

// Once the user wants to stop, the pixels that are left stay black.
static RgbImage ToRgbImage(const Surface& picture) {
    RgbImage image{picture.Width(), picture.Height(), {}, {}};
    image.pixels.resize(size_t(image.width) * size_t(image.height) * 3);
    uint8_t* rgb = image.pixels.data();
    for (int y = 0; y < image.height && !IsUserCancel(); y++) {
        const uint32_t* const row = picture.Row(y);
        for (int x = 0; x < image.width; x++, rgb += 3)
            rgb[0] = uint8_t(row[x] >> 16), rgb[1] = uint8_t(row[x] >> 8), rgb[2] = uint8_t(row[x]);
    }
    return image;
}

// What shows differently on white and on black lets the ground through.
RgbImage PictureWithOpacity(const FixedRect& area, double scale, const std::function<void()>& draw) {
    BeginOffscreenDrawing();
    const std::shared_ptr<Surface> onWhite = Picture(area, scale, 0xffffff, draw);
    const std::shared_ptr<Surface> onBlack = Picture(area, scale, 0, draw);
    EndOffscreenDrawing(0);
    RgbImage image = ToRgbImage(*onBlack);
    image.opacity.resize(image.pixels.size() / 3);
    uint8_t *rgb = image.pixels.data(), *opacity = image.opacity.data();
    for (int y = 0; y < image.height && !IsUserCancel(); y++) {
        const uint32_t *white = onWhite->Row(y), *black = onBlack->Row(y);
        for (int x = 0; x < image.width; x++, rgb += 3, opacity++) {
            *opacity =
                uint8_t(255 - std::clamp(int(white[x] >> 8 & 0xff) - int(black[x] >> 8 & 0xff), 0, 255));
            if (*opacity == 255) continue;
            for (int c = 0; c < 3; c++) // premultiplied so far
                rgb[c] = *opacity ? uint8_t(std::min(255, rgb[c] * 255 / *opacity)) : uint8_t(255);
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

void DrawPage(const Page& page) {
    DrawPage(page, DrawObject);
}

FixedRect PageArea(const Page& page) {
    return {0, 0, page.document->height, page.document->width};
}

FixedRect ReachOf(const Object& object) {
    if (object.members && object.members->Count() > 0) {
        FixedRect reach = ReachOf(*object.members->begin());
        for (const Object& member : *object.members) reach = Union(reach, ReachOf(member));
        return reach;
    }
    const FixedRect bounds = BoundsWithTips(object);
    Fixed margin = 16 * kFixedOne;
    if (PlainKind(object) == kObjKindText || PlainKind(object) == kObjKindTool) {
        // The shorter side of a frame is as long as its letters are high, or nearly so.
        const Fixed side = std::min(Subtract(bounds.bottom, bounds.top), Subtract(bounds.right, bounds.left));
        margin = Add(margin, Add(side, side));
    }
    return {Subtract(bounds.top, margin), Subtract(bounds.left, margin), Add(bounds.bottom, margin),
            Add(bounds.right, margin)};
}

bool MayReach(ObjectRef reference, const FixedRect& area) {
    const Object* object = FindObject(reference);
    if (!object) return false;
    const FixedRect reach = ReachOf(*object);
    return reach.left <= area.right && reach.right >= area.left && reach.top <= area.bottom &&
           reach.bottom >= area.top;
}
