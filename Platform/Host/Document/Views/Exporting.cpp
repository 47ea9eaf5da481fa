#include "Platform/Host/Document/Views/Exporting.h"
#include "Core/API/Layers.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/ClipPaths.h"
#include "Platform/Host/Document/Views/DrawnInks.h"
#include "Platform/Host/Document/Views/PagePicture.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/PrintedOnly.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace {

// Pixels of an image whose corner is at (left, top).
struct Pieces {
    std::vector<PixelRect> pieces;
    int32_t top, left;
};

// A part of the page that fades out, and isn't a shadow.
struct SoftPart {
    size_t number;
    PixelRect place;
};

struct ExportedPage {
    PixelRect area{};
    double scale = 1;
    std::unique_ptr<PagePicture> drawn;                         // so far, with the object that is being drawn
    std::unique_ptr<PagePicture> colored, black, light;         // the same by its inks
    decltype(ViewDrawProcs::DrawViewImage) drawImage = nullptr; // the exporter's
    const Page* page = nullptr;
    ExportedObjects objects = ExportedObjects::Printed;
    std::function<void(ObjectRef)> begin{};
    ObjectRef object{};             // that is being drawn, or whose member is
    std::vector<ObjectRef> parts{}; // of that object, of which the picture has the first ones
    size_t partsInPicture = 0;
    std::unordered_map<int32_t, size_t> ends{}; // by part: how many of them there are up to it
    bool showsPageBelow = false, isShadow = false, isOfInks = false; // the image that the exporter gets
    std::unordered_map<int32_t, std::vector<Pieces>> pictures{}; // of light, by the part that is transparent
    std::unordered_set<int32_t> photosOfLight{};                 // that have inks, but are written without
    std::optional<std::vector<SoftPart>> softOverLight{};        // all of them, once somebody asks

    void AddParts(size_t end) {
        for (; partsInPicture < end; ++partsInPicture) {
            for (PagePicture* const picture : {drawn.get(), colored.get(), black.get(), light.get()})
                picture->Add(parts[partsInPicture]);
            if (begin) begin(parts[partsInPicture]);
        }
    }
};

// The pixels of an image that aren't wholly transparent.
struct Coverage {
    std::vector<PixelRect> pieces; // runs in rows; those that repeat below each other are one
    PixelRect bounds{INT32_MAX, INT32_MAX, 0, 0};
    bool isSolid = true;         // all within the bounds are opaque
    bool letsMuchThrough = true; // unlike a picture that was cut out

    Coverage(const PSPixelMap& mask, int32_t height, int32_t width) {
        std::vector<size_t> above, here; // the pieces that reach a row, from the left
        int64_t opaque = 0, touched = 0;
        for (int32_t y = 0; y < height; y++) {
            const auto at = [&](int32_t x) {
                return mask.baseAddr[ptrdiff_t(y) * mask.rowBytes + ptrdiff_t(x) * mask.colBytes];
            };
            auto over = above.begin();
            for (int32_t x = 0; x < width; x++) {
                const int32_t left = x;
                for (; x < width && at(x); x++) opaque += at(x) == 255;
                if (x == left) continue;
                touched += x - left;
                while (over != above.end() && pieces[*over].left < left) ++over;
                const bool goesOn =
                    over != above.end() && pieces[*over].left == left && pieces[*over].right == x;
                if (!goesOn) pieces.push_back({y, left, y, x});
                here.push_back(goesOn ? *over : pieces.size() - 1);
                pieces[here.back()].bottom = y + 1;
                bounds = {std::min(bounds.top, y), std::min(bounds.left, left), y + 1,
                          std::max(bounds.right, x)};
            }
            above = std::exchange(here, {});
        }
        isSolid = opaque == int64_t(bounds.bottom - bounds.top) * (bounds.right - bounds.left);
        letsMuchThrough = opaque < touched - touched / 8;
    }
    explicit Coverage(const PixelRect& all) : pieces{all}, bounds(all) {}
};

void LowerPieces(int32_t kind, const Pieces& image) {
    const double scale = State<ExportedPage>().scale;
    ViewPath path;
    for (const PixelRect& piece : image.pieces) {
        const double y0 = (image.top + piece.top) / scale, x0 = (image.left + piece.left) / scale;
        const double y1 = (image.top + piece.bottom) / scale, x1 = (image.left + piece.right) / scale;
        path.AddPolygon({{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}});
    }
    ViewSettings& settings = CurrentView().settings;
    const ViewSettings before = settings;
    settings.hasMatrix = settings.hasAxes = 0;
    LowerPath(kind, path);
    settings = before;
}

void BeginClip(const Pieces& pieces) {
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.BeginViewClip();
    LowerPieces(kDrawClip, pieces);
    procs.SetViewClip();
}

// Of nothing but black and white.
bool IsShadow(const PSPixelMap& image, const PSPixelMap* mask) {
    if (image.imageMode != kRgbMode || !mask) return false;
    for (int32_t y = 0; y < image.bounds.bottom - image.bounds.top; y++) {
        const uint8_t* pixel = image.baseAddr + ptrdiff_t(y) * image.rowBytes;
        const uint8_t* opacity = mask->baseAddr + ptrdiff_t(y) * mask->rowBytes;
        for (int32_t x = image.bounds.left; x < image.bounds.right; x++) {
            const uint8_t red = pixel[0], green = pixel[image.planeBytes], blue = pixel[2 * image.planeBytes];
            const bool isBlackOrWhite = red == green && green == blue && (red == 0 || red == 255);
            if (*opacity && !isBlackOrWhite) return false;
            pixel += image.colBytes, opacity += mask->colBytes;
        }
    }
    return true;
}

int32_t DrawOpaqueImage(const PSPixelMap* image, const PixelRect* bounds, int32_t top, int32_t left,
                        const uint8_t* colorTable, const PSPixelMap* mask, int16_t mode) {
    ExportedPage& exported = State<ExportedPage>();
    if (!mask && mode <= 1) return exported.drawImage(image, bounds, top, left, colorTable, nullptr, mode);
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left;
    const Coverage covered = mask ? Coverage(*mask, height, width) : Coverage({0, 0, height, width});
    if (covered.pieces.empty()) return 0;
    const PixelRect& part = covered.bounds;
    const PixelRect place{top + part.top, left + part.left, top + part.bottom, left + part.right};

    // Often only a margin is transparent, where the image doesn't end on whole pixels.
    if (covered.isSolid && mode <= 1 && image->imageMode != kBitmapMode) {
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
    if (isClipped) BeginClip(pieces);
    exported.showsPageBelow = mode > 1 || covered.letsMuchThrough;
    exported.isShadow = IsShadow(*image, mask);
    const int32_t result = exported.drawImage(&map, &map.bounds, seen.top, seen.left, nullptr, nullptr, 1);
    if (exported.partsInPicture > 0) {
        std::vector<Pieces>& ofLight = exported.pictures[exported.parts[exported.partsInPicture - 1].value];
        if (!exported.isOfInks) ofLight.push_back(pieces);
    }
    exported.showsPageBelow = exported.isOfInks = false;
    if (isClipped) CurrentView().drawProcs.EndViewClip();
    return result;
}

// Whether some pixels beside and below each other hardly cover what lies beneath. Along a sharp edge there is
// but one.
bool FadesOut(const RgbImage& image) {
    constexpr uint8_t kFaint = 32;
    const auto width = size_t(image.width);
    const auto isFaint = [&](size_t pixel) {
        return image.opacity[pixel] > 0 && image.opacity[pixel] < kFaint;
    };
    for (size_t i = width + 1; i < image.opacity.size(); i++)
        if (i % width && isFaint(i) && isFaint(i - 1) && isFaint(i - width) && isFaint(i - width - 1))
            return true;
    return false;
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

FixedRect Common(const FixedRect& one, const FixedRect& other) {
    return {std::max(one.top, other.top), std::max(one.left, other.left), std::min(one.bottom, other.bottom),
            std::min(one.right, other.right)};
}

using Objects = std::span<const ObjectRef>;

RgbImage PictureOf(Objects objects, const FixedRect& area) {
    constexpr double kEnough = 1024; // pixels on the longest side
    const double longest = ToPoints(std::max(area.bottom - area.top, area.right - area.left));
    return PictureWithOpacity(area, std::min(1.0, kEnough / std::max(longest, 1.0)), [&] {
        std::vector<ObjectRef> near;
        std::ranges::copy_if(objects, std::back_inserter(near),
                             [&](ObjectRef object) { return MayReach(object, area); });
        DrawOutOfGroups(near);
    });
}

bool LetsMuchThrough(const RgbImage& image) {
    const auto touched = std::ranges::count_if(image.opacity, [](uint8_t level) { return level > 0; });
    return std::ranges::count(image.opacity, 255) < touched - touched / 8;
}

bool IsShadow(Objects objects, const FixedRect& area) {
    const InkDrawing::Scope asItLooks(DrawnInks::None);
    RgbImage image = PictureOf(objects, area);
    const PSPixelMap map = image.Map();
    const PSPixelMap mask{1, map.bounds, kGrayMode, image.width, 1, 1, image.opacity.data()};
    return IsShadow(map, &mask);
}

// Those that fade out and lie on colours of light. Each part is drawn once, however many photographs ask.
std::vector<SoftPart> FindSoftOverLight(Objects objects) {
    const double scale = State<ExportedPage>().scale;
    const InkDrawing::Scope drawn(DrawnInks::Colored);
    InkDrawing& drawing = State<InkDrawing>();
    std::vector<SoftPart> soft;
    std::vector<PixelRect> inks, light;
    for (size_t i = 0; i < objects.size(); i++) {
        const FixedRect bounds = BoundsWithTips(*FindObject(objects[i]));
        const PixelRect place = PixelsOf(bounds, scale);
        const auto liesOn = [&](const std::vector<PixelRect>& others) {
            return std::ranges::any_of(others, [&](auto& each) { return !IsEmpty(Intersect(place, each)); });
        };
        drawing.hasInks = drawing.hasLight = drawing.hasGreys = false;
        const Objects object = objects.subspan(i, 1);
        const RgbImage picture = PictureOf(object, bounds);
        const bool isOnLight = liesOn(light);
        if (isOnLight && FadesOut(picture) && !IsShadow(object, bounds)) soft.push_back({i, place});
        const bool isShadowOnInks = // it becomes a picture of these
            IsRasterObject(objects[i]) && LetsMuchThrough(picture) && !isOnLight && liesOn(inks);
        if (isShadowOnInks || drawing.hasInks) inks.push_back(place);
        if (!isShadowOnInks && (drawing.hasLight || drawing.hasGreys)) light.push_back(place);
    }
    return soft;
}

// All pixels beside those of a mask take the colours of the nearest of these.
void SpreadColors(const PSPixelMap& picture, const RgbImage& mask) {
    const auto height = size_t(mask.height), width = size_t(mask.width);
    std::vector<uint16_t> steps(height * width);
    for (size_t i = 0; i < steps.size(); i++) steps[i] = mask.pixels[i * 3] ? 0 : UINT16_MAX;
    const auto take = [&](size_t pixel, size_t from) {
        if (steps[from] + 1 >= steps[pixel]) return;
        steps[pixel] = uint16_t(steps[from] + 1);
        std::copy_n(picture.baseAddr + from * 3, 3, picture.baseAddr + pixel * 3);
    };
    for (size_t y = 0; y < height; y++)
        for (size_t x = 0; x < width; x++) {
            if (x > 0) take(y * width + x, y * width + x - 1);
            if (y > 0) take(y * width + x, (y - 1) * width + x);
        }
    for (size_t y = height; y-- > 0;)
        for (size_t x = width; x-- > 0;) {
            if (x + 1 < width) take(y * width + x, y * width + x + 1);
            if (y + 1 < height) take(y * width + x, (y + 1) * width + x);
        }
}

void BeginObject(ObjectRef object, ExportedPage& exported) {
    exported.object = object;
    exported.parts.clear();
    exported.ends.clear();
    exported.partsInPicture = 0;
    if (const Object* const found = FindObject(object)) ListParts(*found, exported.parts);
    for (const ObjectRef part : exported.parts) exported.ends.emplace(part.value, exported.ends.size() + 1);
}

} // namespace

bool IsPlainGroup(const Object& object) {
    return IsOpaqueGroup(object) && GetClipPathObject(object.reference) == kNoObject;
}

void NoteDrawnForExporter(ObjectRef object) {
    ExportedPage& exported = State<ExportedPage>();
    if (const auto part = exported.ends.find(object.value); part != exported.ends.end())
        exported.AddParts(part->second);
}

bool ShowsPageBelow() {
    return State<ExportedPage>().showsPageBelow;
}

bool IsDrawnInInks() {
    const ObjectRef object = CurrentView().drawnObject;
    const Object* const found = FindObject(object);
    if (!found) return false;
    InkDrawing& drawing = State<InkDrawing>();
    drawing.hasInks = drawing.hasLight = false;
    const InkDrawing::Scope drawn(DrawnInks::Colored);
    constexpr double kSide = 512; // pixels: only the colours matter
    const FixedRect area = BoundsWithTips(*found);
    const double longest = ToPoints(std::max(area.bottom - area.top, area.right - area.left));
    PictureWithOpacity(area, std::min(1.0, kSide / std::max(longest, 1.0)), [&] { DrawObject(object); });
    return drawing.hasInks && !drawing.hasLight;
}

RgbImage ExportedInks(const PixelRect& place) {
    ExportedPage& exported = State<ExportedPage>();
    const auto draw = [&](PagePicture& picture, DrawnInks inks) {
        const InkDrawing::Scope drawn(inks);
        return picture.Part(place, exported.drawn->CountObjects());
    };
    exported.isOfInks = true;
    const RgbImage colored = draw(*exported.colored, DrawnInks::Colored),
                   black = draw(*exported.black, DrawnInks::Black);
    RgbImage inks;
    inks.height = colored.height, inks.width = colored.width;
    inks.samples = 4;
    inks.pixels.resize(colored.pixels.size() / 3 * 4);
    for (size_t i = 0; i < inks.pixels.size() / 4; i++) {
        std::copy_n(&colored.pixels[i * 3], 3, &inks.pixels[i * 4]);
        inks.pixels[i * 4 + 3] = black.pixels[i * 3];
    }
    return inks;
}

bool ShowsShadow() {
    return State<ExportedPage>().isShadow;
}

bool BeginClipToLight(const PixelRect& place, const PSPixelMap& picture) {
    const ExportedPage& exported = State<ExportedPage>();
    const InkDrawing::Scope drawn(DrawnInks::Light);
    const size_t below = std::max<size_t>(exported.drawn->CountObjects(), 1) - 1;
    RgbImage light = exported.light->Part(place, below);
    for (uint8_t& level : light.pixels) level = level < 128 ? 255 : 0; // along smooth edges
    const PSPixelMap map = light.Map();
    const PSPixelMap mask{1, map.bounds, kGrayMode, map.rowBytes, map.colBytes, 1, map.baseAddr};
    const std::vector<PixelRect> pieces = Coverage(mask, light.height, light.width).pieces;
    if (pieces.empty() || pieces.size() > INT16_MAX) return false;
    SpreadColors(picture, light);
    BeginClip({pieces, place.top, place.left});
    return true;
}

bool DrawPicturesOfLight(ObjectRef object) {
    if (State<InkDrawing>().inks != DrawnInks::Light) return false;
    const auto& pictures = State<ExportedPage>().pictures;
    const auto written = pictures.find(object.value);
    if (written == pictures.end()) return false;
    ColorSpec black;
    MakeColorFromRGB({0, 0, 0}, &black);
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.ResetViewPen();
    procs.SetViewFill(kFillColor, &black, sizeof black, nullptr);
    for (const Pieces& pieces : written->second) LowerPieces(kDrawFill, pieces);
    return true;
}

bool LiesUnderSoftEdges(ObjectRef photo) {
    ExportedPage& exported = State<ExportedPage>();
    if (State<InkDrawing>().inks != DrawnInks::None) return exported.photosOfLight.contains(photo.value);
    if (!exported.page || exported.parts.empty()) return false;
    const FixedRect seen = Common(PlacedBounds(*FindObject(photo)), PageArea(*exported.page));
    if (seen.top >= seen.bottom || seen.left >= seen.right) return false;
    std::vector<ObjectRef> written;
    ForEachExported(*exported.page, exported.objects, [&](ObjectRef object) {
        if (const Object* const found = FindObject(object)) ListParts(*found, written);
    });
    const auto part = std::ranges::find(written, exported.parts.front());
    const size_t above = std::min(size_t(part - written.begin()) + exported.partsInPicture, written.size());
    // These aren't drawn for the exporter.
    std::unordered_map<int32_t, size_t> ends = std::exchange(exported.ends, {});
    const auto isOnLight = [&] {
        if (!exported.softOverLight) exported.softOverLight = FindSoftOverLight(written);
        const PixelRect place = PixelsOf(seen, exported.scale);
        return std::ranges::any_of(*exported.softOverLight, [&](const SoftPart& soft) {
            return soft.number >= above && !IsEmpty(Intersect(soft.place, place));
        });
    };
    const bool canMixInks = CurrentView().drawProcs.ViewPrinterLanguage() == kPostScriptLanguage,
               fades =
                   FadesOut(PictureOf(Objects(written).subspan(above), seen)) && (!canMixInks || isOnLight());
    exported.ends = std::move(ends);
    if (fades) exported.photosOfLight.insert(photo.value);
    return fades;
}

void DrawPageForExporter(const Page& page, ExportedObjects objects,
                         const std::function<void(ObjectRef)>& draw,
                         const std::function<void(ObjectRef)>& begin) {
    const PrintedOnly::Scope printed(true);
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
    if (!exported.drawn || !CurrentView().hidden.empty()) return std::nullopt;
    return exported.area;
}
