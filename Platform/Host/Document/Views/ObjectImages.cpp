#include "Platform/Host/Document/Views/ObjectImages.h"
#include "Core/API/Layers.h"
#include "Platform/Host/Document/Views/Device.h"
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
        items.push_back({object.reference, PixelsOf(DrawnBounds(object), kOverhang)});
    ends[object.reference.value] = items.size();
}

void ObjectImages::Draw(ObjectRef reference, size_t end) {
    const Object* object = FindObject(reference);
    if (!object || !IsExported(*object)) return;
    if (const auto listed = ends.find(reference.value); listed != ends.end()) end = listed->second;
    if (rules.isWanted(reference)) {
        HandOn(PixelsOf(DrawnBounds(*object), rules.fringe), rules.showsFinishedPage ? items.size() : end);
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
    DrawOnPicture(surface, PointsOf(place), scale, [&] {
        const std::optional<Matrix>& axes = page.document->axes;
        ViewSettings& settings = CurrentView().settings;
        settings.hasAxes = axes.has_value();
        if (axes) settings.axes = *axes;
        for (size_t i = first; i < end; ++i) {
            const PixelRect& box = items[i].bounds;
            if (box.left < place.right && box.right > place.left && box.top < place.bottom &&
                box.bottom > place.top)
                host->DrawObject(items[i].object);
        }
    });
    host->EndOffscreenDrawing(0);
    isSmooth = wasSmooth;
}

PixelRect ObjectImages::PixelsOf(const FixedRect& rect, int32_t fringe) const {
    const auto before = [&](Fixed side) { return int32_t(std::floor(ToPoints(side) * scale)) - fringe; };
    const auto behind = [&](Fixed side) { return int32_t(std::ceil(ToPoints(side) * scale)) + fringe; };
    return {before(rect.top), before(rect.left), behind(rect.bottom), behind(rect.right)};
}

FixedRect ObjectImages::PointsOf(const PixelRect& rect) const {
    return {ToFixed(rect.top / scale), ToFixed(rect.left / scale), ToFixed(rect.bottom / scale),
            ToFixed(rect.right / scale)};
}
