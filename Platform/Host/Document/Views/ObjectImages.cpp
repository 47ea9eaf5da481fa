#include "Platform/Host/Document/Views/ObjectImages.h"
#include "Core/API/Layers.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
// A larger page isn't kept as one picture: each image is painted by itself.
constexpr int64_t kMostKeptPixels = 1 << 24;

bool IsExported(const Object& object) {
    return IsDrawn(object) && !(object.header.flags & (kObjectHelper | kObjectNotPrinted));
}

// Whether its members look the same when they are drawn one by one.
bool IsPlainGroup(const Object& object) {
    if (PlainKind(object) != kObjKindGroup || !object.members) return false;
    ObjectTransparency transparency;
    host->GetObjectTransparency(object.reference, &transparency);
    return transparency.opacity == 255 && transparency.transferMode <= 1 &&
           host->GetClipPathObject(object.reference) == kNoObject &&
           hostGlobals->hostServices->attributes->GetMaskObject(object.reference) == kNoObject;
}
} // namespace

ObjectImages::ObjectImages(const Page& page, ObjectImageRules given)
    : page(page), rules(std::move(given)), scale(ToPoints(CurrentView().settings.scaleH)),
      area(PixelsOf(rules.area, 0)), nowhere(NewSurfaceDC(std::make_shared<Surface>(1, 1))) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (const PageLayer& shown : page.layers)
        if (shown.isVisible && pages.IsLayerPrintableOnPage(page.reference, shown.layer->number))
            for (const Object& object : shown.layer->objects) List(object);
    host->PushDrawingPort(nowhere, 1, 0);
}

ObjectImages::~ObjectImages() {
    host->PopDrawingPort(0);
    DeleteDC(nowhere);
}

void ObjectImages::List(const Object& object) {
    if (!IsExported(object)) return;
    if (IsPlainGroup(object))
        for (const Object& member : *object.members) List(member);
    else
        items.push_back({object.reference, PixelsOf(DrawnBounds(object), kOverhang), AnchorOf(object)});
    ends[object.reference.value] = items.size();
}

void ObjectImages::Draw(ObjectRef reference, size_t end) {
    const Object* object = FindObject(reference);
    if (!object || !IsExported(*object)) return;
    if (const auto listed = ends.find(reference.value); listed != ends.end()) end = listed->second;
    if (rules.isWanted(reference)) {
        HandOn(PixelsOf(*object), rules.showsFinishedPage ? items.size() : end);
    } else if (PlainKind(*object) == kObjKindGroup) {
        for (int32_t i = 0; i < host->CountMembers(reference); ++i) Draw(host->GetMember(reference, i), end);
    } else {
        host->DrawObject(reference);
    }
}

void ObjectImages::HandOn(PixelRect place, size_t end) {
    place = {std::max(place.top, area.top), std::max(place.left, area.left),
             std::min(place.bottom, area.bottom), std::min(place.right, area.right)};
    const int32_t height = std::min(place.bottom - place.top, kLongestSide),
                  width = std::min(place.right - place.left, kLongestSide);
    if (height < 1 || width < 1) return;

    const int64_t areaHeight = area.bottom - area.top, areaWidth = area.right - area.left;
    const bool isKept =
        areaHeight * areaWidth <= kMostKeptPixels && std::max(areaHeight, areaWidth) <= kLongestSide;
    const PixelRect& shown = isKept ? area : place;
    if (!isKept || !picture) {
        picture = Ground(shown);
        painted = 0;
    }
    if (painted < end) Paint(picture, shown, std::exchange(painted, end), end);

    std::vector<uint8_t> pixels(size_t(height) * size_t(width) * 3);
    uint8_t* next = pixels.data();
    for (int32_t y = 0; y < height; ++y) {
        const uint32_t* row = picture->Row(place.top - shown.top + y) + (place.left - shown.left);
        for (int32_t x = 0; x < width; ++x)
            for (const int shift : {16, 8, 0}) *next++ = uint8_t(row[x] >> shift);
    }
    const PSPixelMap map{1, {0, 0, height, width}, kRgbMode, width * 3, 3, 1, pixels.data()};
    CurrentView().drawProcs.DrawViewImage(&map, &map.bounds, place.top, place.left, nullptr, nullptr, 1);
}

std::shared_ptr<Surface> ObjectImages::Ground(const PixelRect& place) const {
    return Picture(PointsOf(place), scale, rules.background, [] {});
}

void ObjectImages::Paint(const std::shared_ptr<Surface>& surface, const PixelRect& place, size_t first,
                         size_t end) {
    bool& isSmooth = State<RenderDefaults>().isSmooth;
    const bool wasSmooth = std::exchange(isSmooth, rules.isSmooth);
    host->BeginOffscreenDrawing();
    size_t next = first;
    for (size_t i = first; i < end; i = next) {
        const std::optional<Anchor>& anchor = items[i].anchor;
        while (++next < end && !anchor && !items[next].anchor) {
        }
        const auto draw = [&] {
            const std::optional<Matrix>& axes = page.document->axes;
            ViewSettings& settings = CurrentView().settings;
            settings.hasAxes = axes.has_value();
            if (axes) settings.axes = *axes;
            for (size_t each = i; each < next; ++each) {
                const PixelRect& box = items[each].bounds;
                if (box.left < place.right && box.right > place.left && box.top < place.bottom &&
                    box.bottom > place.top)
                    host->DrawObject(items[each].object);
            }
        };
        if (anchor)
            DrawOnPicture(surface, anchor->point, scale, draw, place.top - anchor->row,
                          place.left - anchor->column);
        else
            DrawOnPicture(surface, PointsOf(place), scale, draw);
    }
    host->EndOffscreenDrawing(0);
    isSmooth = wasSmooth;
}

// A picture begins on a whole pixel, so that one that stands in two places looks the same in both, and
// whoever writes it needs one file.
std::optional<ObjectImages::Anchor> ObjectImages::AnchorOf(const Object& object) const {
    if (page.document->axes || !PaintImageOf(object.reference)) return std::nullopt;
    constexpr double kTolerance = 0.01;
    const auto [top, left, bottom, right] = PlacedBounds(object);
    const auto before = [&](Fixed side) { return int32_t(std::floor(ToPoints(side) * scale + kTolerance)); };
    return Anchor{{top, left, top, left}, before(top), before(left)};
}

// What an object touches.
PixelRect ObjectImages::PixelsOf(const Object& object) const {
    const FixedRect bounds = DrawnBounds(object);
    if (const std::optional<Anchor> anchor = AnchorOf(object)) {
        const auto [v, h, unusedV, unusedH] = anchor->point;
        const auto [top, left, bottom, right] =
            PixelsOf({Subtract(bounds.top, v), Subtract(bounds.left, h), Subtract(bounds.bottom, v),
                      Subtract(bounds.right, h)},
                     rules.fringe);
        return {top + anchor->row, left + anchor->column, bottom + anchor->row, right + anchor->column};
    }
    // The thinnest line is a pixel wide, however small the page is drawn.
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(object.reference, &width, &height);
    return PixelsOf(bounds, rules.fringe + (scale < 1 && (width || height) ? 0.5 : 0));
}

PixelRect ObjectImages::PixelsOf(const FixedRect& rect, double fringe) const {
    const auto before = [&](Fixed side) { return int32_t(std::floor(ToPoints(side) * scale - fringe)); };
    const auto behind = [&](Fixed side) { return int32_t(std::ceil(ToPoints(side) * scale + fringe)); };
    return {before(rect.top), before(rect.left), behind(rect.bottom), behind(rect.right)};
}

FixedRect ObjectImages::PointsOf(const PixelRect& rect) const {
    return {ToFixed(rect.top / scale), ToFixed(rect.left / scale), ToFixed(rect.bottom / scale),
            ToFixed(rect.right / scale)};
}
