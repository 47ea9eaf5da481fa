#include "Platform/Host/Document/Views/Exporting.h"
#include "Core/API/Layers.h"
#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/ExportedPage.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"

#include <cmath>
#include <utility>

namespace {

// Inks can be multiplied one by one. With the other modes, colours would lose the black that is in them.
bool MixesLight(int16_t mode) {
    constexpr int16_t kMultiply = 2;
    return mode > kMultiply;
}

bool MixesLight(const Object& object) {
    ObjectTransparency transparency;
    GetObjectTransparency(object.reference, &transparency);
    if (MixesLight(transparency.transferMode)) return true;
    if (object.members)
        for (const Object& member : *object.members)
            if (MixesLight(member)) return true;
    return false;
}

int32_t DrawOpaqueImage(const PSPixelMap* image, const PixelRect* bounds, int32_t top, int32_t left,
                        const uint8_t* colorTable, const PSPixelMap* mask, int16_t mode) {
    ExportedPage& exported = State<ExportedPage>();
    const std::optional<WholeImage>& whole = exported.whole;
    const bool isPartOfMore = whole && whole->letsMuchThrough;
    if (!mask && mode <= 1 && !isPartOfMore)
        return exported.drawImage(image, bounds, top, left, colorTable, nullptr, mode);
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left;
    const Coverage covered = mask ? Coverage(*mask, height, width) : Coverage({0, 0, height, width});
    if (covered.pieces.empty()) return 0;
    const PixelRect& part = covered.bounds;
    const PixelRect place{top + part.top, left + part.left, top + part.bottom, left + part.right};

    // Often only a margin is transparent, where the image doesn't end on whole pixels.
    if (covered.isSolid && !isPartOfMore && mode <= 1 && image->imageMode != kBitmapMode) {
        PSPixelMap cut = *image;
        cut.bounds = {0, 0, part.bottom - part.top, part.right - part.left};
        cut.baseAddr += ptrdiff_t(part.top) * cut.rowBytes + ptrdiff_t(part.left) * cut.colBytes;
        return exported.drawImage(&cut, &cut.bounds, place.top, place.left, colorTable, nullptr, mode);
    }

    const PixelRect seen = Intersect(place, exported.area);
    if (IsEmpty(seen)) return 0;
    if (exported.partsInPicture == 0) exported.AddParts(exported.parts.size()); // drawn in a way of its own
    RgbImage picture = exported.drawn->Part(seen, exported.drawn->CountObjects());
    const PSPixelMap map = picture.Map();
    // Unclipped it looks the same, but makes pixels of more that lies beneath.
    const bool isClipped = covered.pieces.size() > 1 && covered.pieces.size() <= INT16_MAX;
    const Pieces pieces{isClipped ? covered.pieces : std::vector{part}, top, left};
    if (isClipped) BeginClip(pieces, exported.scale);
    const bool letsMuchThrough = whole ? whole->letsMuchThrough : covered.letsMuchThrough;
    const Object* const object = FindObject(CurrentView().drawnObject);
    exported.showsPageBelow =
        (mode > 1 || letsMuchThrough) && !MixesLight(mode) && !(object && MixesLight(*object));
    exported.isShadow = whole ? whole->isShadow : IsShadow(*image, mask);
    const int32_t result = exported.drawImage(&map, &map.bounds, seen.top, seen.left, nullptr, nullptr, 1);
    if (exported.partsInPicture > 0) {
        std::vector<Pieces>& ofLight = exported.pictures[exported.parts[exported.partsInPicture - 1].value];
        if (!exported.isOfInks) ofLight.push_back(pieces);
    }
    exported.showsPageBelow = exported.isOfInks = false;
    if (isClipped) CurrentView().drawProcs.EndViewClip();
    return result;
}

// Also a member of a group may be selected alone.
void ForEachSelected(ObjectRef object, const std::function<void(ObjectRef)>& take) {
    if (IsMemberOf(kSelection, object)) return take(object);
    std::vector<ObjectRef> members; // drawing may change the group
    if (const Object* const group = FindObject(object); group && group->members)
        for (const Object& member : *group->members) members.push_back(member.reference);
    for (const ObjectRef member : members) ForEachSelected(member, take);
}

void ForEachExported(const Page& page, ExportedObjects objects, const std::function<void(ObjectRef)>& take) {
    DrawPage(page, [&](ObjectRef object) {
        if (objects == ExportedObjects::Selected)
            ForEachSelected(object, take);
        else if (IsLayerPrintableOnPage(page.reference, GetObjectLayer(object)))
            take(object);
    });
}

// Whether its members are laid on the page one by one, maybe within a clip path.
bool IsOpaqueGroup(const Object& object) {
    if (PlainKind(object) != kObjKindGroup || !object.members) return false;
    ObjectTransparency transparency;
    GetObjectTransparency(object.reference, &transparency);
    return transparency.opacity == 255 && transparency.transferMode <= 1 &&
           GetMaskObject(object.reference) == kNoObject;
}

// The members of an opaque group, and of those in it; of anything else the object itself.
void ListParts(const Object& object, std::vector<ObjectRef>& parts) {
    if (IsDrawn(object) && !(object.header.flags & kObjectNotPrinted) && IsOpaqueGroup(object))
        for (const Object& member : *object.members) ListParts(member, parts);
    else
        parts.push_back(object.reference);
}

void BeginObject(ObjectRef object, ExportedPage& exported) {
    exported.parts.clear();
    exported.ends.clear();
    exported.partsInPicture = 0;
    if (const Object* const found = FindObject(object)) ListParts(*found, exported.parts);
    for (const ObjectRef part : exported.parts) exported.ends.emplace(part.value, exported.ends.size() + 1);
}

} // namespace

std::vector<ObjectRef> ListWrittenParts() {
    const ExportedPage& exported = State<ExportedPage>();
    const OwnDrawing listed(CurrentView().purpose.Picture()); // an exporter would begin its layers anew
    std::vector<ObjectRef> parts;
    ForEachExported(*exported.page, exported.objects, [&](ObjectRef object) {
        if (const Object* const found = FindObject(object)) ListParts(*found, parts);
    });
    return parts;
}

bool IsPlainGroup(const Object& object) {
    return IsOpaqueGroup(object) && GetClipPathObject(object.reference) == kNoObject;
}

void NoteDrawnForExporter(ObjectRef object) {
    if (!CurrentView().purpose.GoesToExporter()) return;
    ExportedPage& exported = State<ExportedPage>();
    if (const auto part = exported.ends.find(object.value); part != exported.ends.end())
        exported.AddParts(part->second);
}

std::vector<PixelRect> PartsForExporter(const PixelRect& image, bool isOpaque) {
    constexpr int32_t kCommon = 64;
    const int32_t longestSide = isOpaque ? 8192 : 2048;
    const int32_t height = image.bottom - image.top, width = image.right - image.left;
    const bool isSmall = int64_t(height) * width <= int64_t(longestSide) * longestSide;
    if (isSmall || !ExportedArea() || State<ExportedPage>().whole) return {image};
    const auto stepOf = [=](int32_t length) {
        const int32_t count = (length + longestSide - 1) / longestSide;
        return (length + count - 1) / count;
    };
    const int32_t down = stepOf(height), across = stepOf(width);
    std::vector<PixelRect> parts;
    for (int32_t top = image.top; top < image.bottom; top += down)
        for (int32_t left = image.left; left < image.right; left += across)
            parts.push_back(Intersect(image, {top - kCommon, left - kCommon, top + down, left + across}));
    return parts;
}

ImageInParts::ImageInParts(const PixelRect& place, RgbImage small) {
    const PSPixelMap map = small.Map(),
                     mask{1, map.bounds, kGrayMode, small.width, 1, 1, small.opacity.data()};
    State<ExportedPage>().whole = {place, LetsMuchThrough(small), IsShadow(map, &mask)};
}

ImageInParts::~ImageInParts() {
    State<ExportedPage>().whole.reset();
}

PixelRect PlaceOfWhole(const PixelRect& image) {
    const std::optional<WholeImage>& whole = State<ExportedPage>().whole;
    return whole ? whole->place : image;
}

bool ShowsPageBelow() {
    return State<ExportedPage>().showsPageBelow;
}

void DrawPageForExporter(const Page& page, ExportedObjects objects,
                         const std::function<void(ObjectRef)>& draw,
                         const std::function<void(ObjectRef)>& begin) {
    View& view = CurrentView();
    const double scale = ToPoints(view.settings.scaleH);
    const FixedRect frame = PageArea(page);
    const PixelRect area{0, 0, int32_t(std::ceil(ToPoints(frame.bottom) * scale)),
                         int32_t(std::ceil(ToPoints(frame.right) * scale))};
    ExportedPage& exported = State<ExportedPage>();
    const auto makePicture = [&] {
        return std::make_unique<PagePicture>(page, area, scale, 0xffffff, State<RenderDefaults>().isSmooth);
    };
    exported = {area,
                scale,
                makePicture(),
                makePicture(),
                makePicture(),
                makePicture(),
                std::exchange(view.drawProcs.DrawViewImage, DrawOpaqueImage),
                &page,
                objects,
                begin};
    const auto end = [&](ExportedPage*) {
        // The exporter may have taken its procedures out meanwhile.
        if (view.drawProcs.DrawViewImage == DrawOpaqueImage)
            view.drawProcs.DrawViewImage = exported.drawImage;
        exported = {};
    };
    const std::unique_ptr<ExportedPage, decltype(end)> ending(&exported, end);

    ForEachExported(page, objects, [&](ObjectRef object) {
        BeginObject(object, exported);
        draw(object);
        exported.AddParts(exported.parts.size());
    });
}

std::optional<PixelRect> ExportedArea() {
    const ExportedPage& exported = State<ExportedPage>();
    if (!exported.drawn || !CurrentView().purpose.GoesToExporter()) return std::nullopt;
    return exported.area;
}
