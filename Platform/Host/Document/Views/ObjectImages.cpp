#include "Platform/Host/Document/Views/ObjectImages.h"
#include "Core/API/Layers.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/PaintedBounds.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
bool IsExported(const Object& object) {
    return IsDrawn(object) && !(object.header.flags & (kObjectHelper | kObjectNotPrinted));
}

// Whether they touch, and a side of one goes along a side of the other.
bool ShareSide(const FixedRect& one, const FixedRect& other) {
    constexpr int64_t kNear = kFixedOne / 2;
    const auto isNear = [](Fixed a, Fixed b) { return std::abs(int64_t(a) - b) < kNear; };
    const auto isAnyNear = [&](Fixed first, Fixed last, Fixed otherFirst, Fixed otherLast) {
        return isNear(first, otherFirst) || isNear(first, otherLast) || isNear(last, otherFirst) ||
               isNear(last, otherLast);
    };
    return one.left - kNear < other.right && other.left - kNear < one.right &&
           one.top - kNear < other.bottom && other.top - kNear < one.bottom &&
           (isAnyNear(one.top, one.bottom, other.top, other.bottom) ||
            isAnyNear(one.left, one.right, other.left, other.right));
}
} // namespace

ObjectImages::ObjectImages(const Page& page, ObjectImageRules given)
    : page(page), rules(std::move(given)), scale(ToPoints(CurrentView().settings.scaleH)),
      area(PixelsOf(rules.area, scale)), picture(page, area, scale, rules.background, rules.isSmooth),
      nowhere(NewSurfaceDC(std::make_shared<Surface>(1, 1))) {
    const auto forEachObject = [&](void (ObjectImages::*act)(const Object&)) {
        for (const PageLayer& shown : page.layers)
            if (shown.isVisible && IsLayerPrintableOnPage(page.reference, shown.layer->number))
                for (const Object& object : shown.layer->objects) (this->*act)(object);
    };
    forEachObject(&ObjectImages::NotePlaces);
    forEachObject(&ObjectImages::List);
    PushDrawingPort(nowhere, 1, 0);
}

ObjectImages::~ObjectImages() {
    PopDrawingPort(0);
    DeleteDC(nowhere);
}

void ObjectImages::NotePlaces(const Object& object) {
    if (!IsExported(object)) return;
    if (IsPlainGroup(object))
        for (const Object& member : *object.members) NotePlaces(member);
    else
        places.emplace_back(object.reference, PlacedBounds(object));
}

void ObjectImages::List(const Object& object) {
    if (!IsExported(object)) return;
    if (IsPlainGroup(object))
        for (const Object& member : *object.members) List(member);
    else if (!StandsElsewhere(object))
        picture.Add(object.reference, AnchorOf(object));
    ends[object.reference.value] = picture.CountObjects();
}

// A turned text that the exporter writes as text is upright there, and must not show twice.
bool ObjectImages::StandsElsewhere(const Object& object) const {
    if (rules.showsFinishedPage || PlainKind(object) != kObjKindText) return false;
    const std::optional<Matrix> matrix = PlacedMatrix(object);
    return matrix && (matrix->m[1] != 0 || matrix->m[3] != 0) && !rules.isWanted(object.reference);
}

void ObjectImages::Draw(ObjectRef reference, size_t end) {
    const Object* object = FindObject(reference);
    if (!object || !IsExported(*object)) return;
    if (const auto listed = ends.find(reference.value); listed != ends.end()) end = listed->second;
    if (rules.isWanted(reference)) {
        HandOn(TouchedPixels(*object), rules.showsFinishedPage ? picture.CountObjects() : end);
    } else if (PlainKind(*object) == kObjKindGroup) {
        for (int32_t i = 0; i < CountMembers(reference); ++i) Draw(GetMember(reference, i), end);
    } else {
        DrawObject(reference);
    }
}

void ObjectImages::HandOn(PixelRect place, size_t end) {
    place = {std::max(place.top, area.top), std::max(place.left, area.left),
             std::min(place.bottom, area.bottom), std::min(place.right, area.right)};
    if (place.bottom <= place.top || place.right <= place.left) return;
    RgbImage image = picture.Part(place, end);
    const PSPixelMap map = image.Map();
    CurrentView().drawProcs.DrawViewImage(&map, &map.bounds, place.top, place.left, nullptr, nullptr, 1);
}

// A picture begins on a whole pixel, so that one that stands in two places looks the same in both, and
// whoever writes it needs one file. One that ends with its neighbour must still do so.
std::optional<PixelAnchor> ObjectImages::AnchorOf(const Object& object) const {
    if (page.document->axes || !PaintImageOf(object.reference)) return std::nullopt;
    constexpr double kTolerance = 0.01;
    const FixedRect bounds = PlacedBounds(object);
    if (std::ranges::any_of(places, [&](const auto& other) {
            return other.first != object.reference && ShareSide(bounds, other.second);
        }))
        return std::nullopt;
    const auto [top, left, bottom, right] = bounds;
    const auto before = [&](Fixed side) { return int32_t(std::floor(ToPoints(side) * scale + kTolerance)); };
    return PixelAnchor{{top, left, top, left}, before(top), before(left)};
}

PixelRect ObjectImages::TouchedPixels(const Object& object) const {
    FixedRect bounds; // exporters ask for these, too, and lay their pages out by them
    GetObjectDrawnBounds(object.reference, &bounds);
    if (bounds.top == bounds.bottom && bounds.left == bounds.right) return {}; // clipped away
    if (PlainKind(object) == kObjKindText)
        if (const auto painted = PaintedBounds(object, scale))
            bounds = Union(bounds, WithinClips(object, *painted).value_or(bounds));
    if (const std::optional<PixelAnchor> anchor = AnchorOf(object)) {
        const auto [v, h, unusedV, unusedH] = anchor->point;
        const auto [top, left, bottom, right] =
            PixelsOf({Subtract(bounds.top, v), Subtract(bounds.left, h), Subtract(bounds.bottom, v),
                      Subtract(bounds.right, h)},
                     scale, rules.fringe);
        return {top + anchor->row, left + anchor->column, bottom + anchor->row, right + anchor->column};
    }
    // The thinnest line is a pixel wide, however small the page is drawn.
    Fixed width = 0, height = 0;
    GetObjectPenSize(object.reference, &width, &height);
    return PixelsOf(bounds, scale, rules.fringe + (scale < 1 && (width || height) ? 0.5 : 0));
}
