#include "Platform/Host/Document/Views/PagePicture.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <utility>

// A larger page isn't kept as one picture: each part is painted by itself.
constexpr int64_t kMostKeptPixels = 1 << 24;

PagePicture::PagePicture(const Page& page, const PixelRect& area, double scale, COLORREF background,
                         bool isSmooth)
    : page(page), area(area), scale(scale), background(background), isSmooth(isSmooth) {}

RgbImage PagePicture::Part(const PixelRect& place, size_t count) {
    const int64_t height = area.bottom - area.top, width = area.right - area.left;
    const bool isKept = height * width <= kMostKeptPixels && std::max(height, width) <= kLongestSide;
    const PixelRect& shown = isKept ? area : place;
    if (!isKept || !picture) {
        picture = Picture(PointsOf(shown, scale), scale, background, [] {});
        painted = 0;
    }
    if (painted < count) Paint(shown, count);
    return ToRgbImage(*picture, {place.top - shown.top, place.left - shown.left, place.bottom - shown.top,
                                 place.right - shown.left});
}

void PagePicture::Paint(const PixelRect& shown, size_t count) {
    bool& drawsSmoothly = State<RenderDefaults>().isSmooth;
    const bool wasSmooth = std::exchange(drawsSmoothly, isSmooth);
    BeginOffscreenDrawing();
    while (painted < count) {
        const std::optional<PixelAnchor> anchor = items[painted].anchor;
        size_t end = painted + 1;
        while (end < count && !anchor && !items[end].anchor) ++end;
        const auto draw = [&] {
            const std::optional<Matrix>& axes = page.document->axes;
            ViewSettings& settings = CurrentView().settings;
            settings.hasAxes = axes.has_value();
            if (axes) settings.axes = *axes;
            for (; painted < end; ++painted)
                if (Reaches(items[painted], shown)) DrawObject(items[painted].object);
        };
        if (anchor)
            DrawOnPicture(picture, anchor->point, scale, draw, shown.top - anchor->row,
                          shown.left - anchor->column);
        else
            DrawOnPicture(picture, PointsOf(shown, scale), scale, draw);
    }
    EndOffscreenDrawing(0);
    drawsSmoothly = wasSmooth;
}

bool PagePicture::Reaches(Item& item, const PixelRect& place) const {
    const Object* object = FindObject(item.object);
    if (!object) return false;
    if (page.document->axes) return true;
    if (!item.reach) item.reach = PixelsOf(ReachOf(*object), scale);
    return !IsEmpty(Intersect(*item.reach, place));
}

PixelRect PixelsOf(const FixedRect& rect, double scale, double fringe) {
    const auto before = [&](Fixed side) { return int32_t(std::floor(ToPoints(side) * scale - fringe)); };
    const auto behind = [&](Fixed side) { return int32_t(std::ceil(ToPoints(side) * scale + fringe)); };
    return {before(rect.top), before(rect.left), behind(rect.bottom), behind(rect.right)};
}

FixedRect PointsOf(const PixelRect& pixels, double scale) {
    return {ToFixed(pixels.top / scale), ToFixed(pixels.left / scale), ToFixed(pixels.bottom / scale),
            ToFixed(pixels.right / scale)};
}
