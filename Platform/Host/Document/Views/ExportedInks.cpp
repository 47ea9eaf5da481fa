#include "Platform/Host/Document/Views/ExportedInks.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/ClipPaths.h"
#include "Platform/Host/Document/Views/ExportedPage.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>
#include <utility>

namespace {

using Objects = std::span<const ObjectRef>;

RgbImage PictureOf(Objects objects, const FixedRect& area, DrawnInks inks) {
    constexpr double kEnough = 1024; // pixels on the longest side
    const double longest = ToPoints(std::max(area.bottom - area.top, area.right - area.left));
    const OwnDrawing drawn(CurrentView().purpose.PictureIn(inks));
    return PictureWithOpacity(area, std::min(1.0, kEnough / std::max(longest, 1.0)), [&] {
        std::vector<ObjectRef> near;
        std::ranges::copy_if(objects, std::back_inserter(near),
                             [&](ObjectRef object) { return MayReach(object, area); });
        DrawOutOfGroups(near);
    });
}

bool IsShadow(Objects objects, const FixedRect& area) {
    RgbImage image = PictureOf(objects, area, DrawnInks::None);
    const PSPixelMap map = image.Map();
    const PSPixelMap mask{1, map.bounds, kGrayMode, image.width, 1, 1, image.opacity.data()};
    return IsShadow(map, &mask);
}

// Of the page so far, by its inks.
RgbImage PartIn(DrawnInks inks, PagePicture& page, const PixelRect& place, size_t count) {
    const OwnDrawing drawn(CurrentView().purpose.PictureIn(inks));
    page.AddFrom(*State<ExportedPage>().drawn);
    return page.Part(place, count);
}

// Those that fade out and lie on colours of light. Each part is drawn once, however many photographs ask.
std::vector<SoftPart> FindSoftOverLight(Objects objects) {
    const double scale = State<ExportedPage>().scale;
    DrawnColors& colors = State<DrawnColors>();
    std::vector<SoftPart> soft;
    std::vector<PixelRect> inks, light;
    for (size_t i = 0; i < objects.size(); i++) {
        const FixedRect bounds = OuterBounds(*FindObject(objects[i]));
        const PixelRect place = PixelsOf(bounds, scale);
        const auto liesOn = [&](const std::vector<PixelRect>& others) {
            return std::ranges::any_of(others, [&](auto& each) { return !IsEmpty(Intersect(place, each)); });
        };
        colors = {};
        const Objects object = objects.subspan(i, 1);
        const RgbImage picture = PictureOf(object, bounds, DrawnInks::Colored);
        const bool isOnLight = liesOn(light);
        if (isOnLight && FadesOut(picture) && !IsShadow(object, bounds)) soft.push_back({i, place});
        const bool isShadowOnInks = // it becomes a picture of these
            IsRasterObject(objects[i]) && LetsMuchThrough(picture) && !isOnLight && liesOn(inks);
        if (isShadowOnInks || colors.hasInks) inks.push_back(place);
        if (!isShadowOnInks && (colors.hasLight || colors.hasGreys)) light.push_back(place);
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
} // namespace

bool IsDrawnInInks() {
    const ObjectRef object = CurrentView().drawnObject;
    const Object* const found = FindObject(object);
    if (!found) return false;
    State<DrawnColors>() = {};
    PictureOf({&object, 1}, OuterBounds(*found), DrawnInks::Colored); // only the colours matter
    return State<DrawnColors>().hasInks && !State<DrawnColors>().hasLight;
}

RgbImage ExportedInks(const PixelRect& place) {
    ExportedPage& exported = State<ExportedPage>();
    exported.isOfInks = true;
    const size_t count = exported.drawn->CountObjects();
    const RgbImage colored = PartIn(DrawnInks::Colored, *exported.colored, place, count),
                   black = PartIn(DrawnInks::Black, *exported.black, place, count);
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
    const size_t below = std::max<size_t>(exported.drawn->CountObjects(), 1) - 1;
    RgbImage light = PartIn(DrawnInks::Light, *exported.light, place, below);
    for (uint8_t& level : light.pixels) level = level < 128 ? 255 : 0; // along smooth edges
    const PSPixelMap map = light.Map();
    const PSPixelMap mask{1, map.bounds, kGrayMode, map.rowBytes, map.colBytes, 1, map.baseAddr};
    const std::vector<PixelRect> pieces = Coverage(mask, light.height, light.width).pieces;
    if (pieces.empty() || pieces.size() > INT16_MAX) return false;
    SpreadColors(picture, light);
    BeginClip({pieces, place.top, place.left}, exported.scale);
    return true;
}

bool DrawPicturesOfLight(ObjectRef object) {
    if (CurrentView().purpose.Inks() != DrawnInks::Light) return false;
    const ExportedPage& exported = State<ExportedPage>();
    const auto written = exported.pictures.find(object.value);
    if (written == exported.pictures.end()) return false;
    ColorSpec black;
    MakeColorFromRGB({0, 0, 0}, &black);
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.ResetViewPen();
    procs.SetViewFill(kFillColor, &black, sizeof black, nullptr);
    for (const Pieces& pieces : written->second) LowerPieces(kDrawFill, pieces, exported.scale);
    return true;
}

bool LiesUnderSoftEdges(ObjectRef photo) {
    ExportedPage& exported = State<ExportedPage>();
    if (CurrentView().purpose.Inks() != DrawnInks::None) return exported.photosOfLight.contains(photo.value);
    if (!exported.page || exported.parts.empty()) return false;
    const std::optional<FixedRect> seen = Common(PlacedBounds(*FindObject(photo)), PageArea(*exported.page));
    if (!seen) return false;
    const std::vector<ObjectRef> written = ListWrittenParts();
    const auto part = std::ranges::find(written, exported.parts.front());
    const size_t above = std::min(size_t(part - written.begin()) + exported.partsInPicture, written.size());
    const auto isOnLight = [&] {
        if (!exported.softOverLight) exported.softOverLight = FindSoftOverLight(written);
        const PixelRect place = PixelsOf(*seen, exported.scale);
        return std::ranges::any_of(*exported.softOverLight, [&](const SoftPart& soft) {
            return soft.number >= above && !IsEmpty(Intersect(soft.place, place));
        });
    };
    const bool canMixInks = CurrentView().drawProcs.ViewPrinterLanguage() == kPostScriptLanguage,
               fades = FadesOut(PictureOf(Objects(written).subspan(above), *seen, DrawnInks::None)) &&
                       (!canMixInks || isOnLight());
    if (fades) exported.photosOfLight.insert(photo.value);
    return fades;
}
