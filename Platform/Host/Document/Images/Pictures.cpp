#include "Platform/Host/Document/Images/Pictures.h"

#include "Core/API/ImageDocs.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <functional>
#include <numeric>
#include <optional>
#include <utility>
#include <vector>

namespace {
// Saved with the document's properties, in a set of the host's own.
constexpr std::pair<int32_t, int32_t> kResolutionProperty{0, 1};
constexpr double kMostResolution = 1e5;

struct Pictures {
    std::optional<FixedRect> bounds, others;      // of what lies beside or on them
    std::optional<FixedRect> letters;             // as far as they are shapes
    std::vector<std::pair<double, double>> areas; // of each, and its resolution
    double resolution = 0;                        // of the finest
    bool areAlone = true;
    bool hasFadedShapes = false; // beside them
    bool areBetweenPoints = false;
};

bool IsFaded(const Object& object) {
    ObjectTransparency transparency;
    GetObjectTransparency(object.reference, &transparency);
    return transparency.opacity != 255 || transparency.transferMode > 1 ||
           GetMaskObject(object.reference) != kNoObject;
}

bool EndsBetweenPoints(const FixedRect& rect) {
    constexpr double kTolerance = 0.02;
    return std::ranges::any_of(std::array{rect.top, rect.left, rect.bottom, rect.right}, [](Fixed side) {
        return std::abs(ToPoints(side) - std::round(ToPoints(side))) > kTolerance;
    });
}

double ResolutionOf(const Object& picture) {
    const PaintContents& contents = *PaintContentsOf(picture.reference);
    const FixedRect frame = LocalBounds(picture);
    const std::optional<Matrix> matrix = PlacedMatrix(picture);
    const Affine placed = matrix ? ToAffine(*matrix) : Affine();
    const double width = ToPoints(frame.right - frame.left) * std::hypot(placed.hh, placed.hv),
                 height = ToPoints(frame.bottom - frame.top) * std::hypot(placed.vh, placed.vv);
    return width > 0 && height > 0 ? 72 * std::max(WidthOf(contents) / width, HeightOf(contents) / height)
                                   : 0;
}

// Files may hold outlines beside their pictures, such as a clipping path.
bool IsOutline(const Object& object) {
    return PlainKind(object) == kObjKindBezier && GetFillKind(object.header.fill) == kFillNone;
}

// Along pixels, as masks come: its sides are all level or upright.
bool IsTraced(const Object& path) {
    const PointList* const list = PointsIn(path);
    const auto isSlanted = [](const ZVFixedPoint& a, const ZVFixedPoint& b) {
        constexpr Fixed kRounding = kFixedOne / 1000;
        return std::abs(a.v - b.v) > kRounding && std::abs(a.h - b.h) > kRounding;
    };
    return list && std::adjacent_find(list->points, list->points + list->count, isSlanted) ==
                       list->points + list->count;
}

// Paths with the fill of their whole, as letters and masks come.
bool AreCombined(const Object& object) {
    return PlainKind(object) == kObjKindComposite && GetFillKind(object.header.fill) != kFillNone;
}

double AreaOf(const FixedRect& placed) {
    return ToPoints(placed.right - placed.left) * ToPoints(placed.bottom - placed.top);
}

void Add(const Object& object, Pictures& pictures) {
    pictures.hasFadedShapes |= !IsRasterObject(object.reference) && IsFaded(object);
    if (object.members) {
        if (AreCombined(object) && !std::all_of(object.members->begin(), object.members->end(), IsTraced))
            pictures.letters = Union(pictures.letters.value_or(PlacedBounds(object)), PlacedBounds(object));
        for (const Object& member : *object.members) Add(member, pictures);
    } else if (IsRasterObject(object.reference)) {
        const FixedRect placed = PlacedBounds(object);
        pictures.bounds = Union(pictures.bounds.value_or(placed), placed);
        pictures.areBetweenPoints |= EndsBetweenPoints(placed);
        pictures.areas.emplace_back(AreaOf(placed), ResolutionOf(object));
        pictures.resolution = std::max(pictures.resolution, pictures.areas.back().second);
    } else {
        const FixedRect placed = PlacedBounds(object);
        pictures.others = Union(pictures.others.value_or(placed), placed);
        pictures.areAlone &= IsOutline(object);
    }
}

Pictures PicturesIn(const Document& document) {
    Pictures pictures;
    for (const auto& layer : document.layers)
        for (const Object& object : layer->objects) Add(object, pictures);
    return pictures;
}

Pictures PicturesOn(const Page& page) {
    Pictures pictures;
    for (const PageLayer& shown : page.layers)
        for (const Object& object : shown.layer->objects) Add(object, pictures);
    return pictures;
}

Pictures PicturesAmong(const std::vector<const Object*>& objects) {
    Pictures pictures;
    for (const Object* object : objects) Add(*object, pictures);
    return pictures;
}

// Some scans have their words as masks, or as shapes on a coarse ground, which may lie in strips. Letters
// beside pictures make a drawing.
bool AreAlone(const Pictures& pictures) {
    constexpr double kWhole = 0.9;
    if (!pictures.areAlone || pictures.resolution <= 0) return false;
    if (!pictures.letters) return true;
    const FixedRect &words = *pictures.letters, &ground = *pictures.bounds;
    const double covered = std::accumulate(pictures.areas.begin(), pictures.areas.end(), 0.0,
                                           [](double sum, const auto& each) { return sum + each.first; });
    return covered >= kWhole * AreaOf(ground) && words.top > ground.top - kFixedOne &&
           words.left > ground.left - kFixedOne && words.bottom < ground.bottom + kFixedOne &&
           words.right < ground.right + kFixedOne;
}

bool HasDrawing(const Page& page) {
    const Pictures pictures = PicturesOn(page);
    return (pictures.others || pictures.bounds) && !AreAlone(pictures);
}

// That of the finest. Of a few small ones no more than a printer shows: words on a coarse ground stay
// readable, and a signature on a scanned letter makes no huge picture of it.
std::string PageResolution(Pictures pictures) {
    constexpr double kSmall = 0.03, kPrinter = 300;
    auto& areas = pictures.areas;
    const double largest = std::ranges::max(areas).first;
    std::ranges::sort(areas, std::greater(), &std::pair<double, double>::second);
    double covered = 0;
    const auto found = std::ranges::find_if(
        areas, [&](const auto& each) { return (covered += each.first) >= kSmall * largest; });
    const double ofSmall = std::min(pictures.resolution, kPrinter);
    return std::to_string(std::min(std::max(found->second, ofSmall), kMostResolution));
}
} // namespace

double FinestResolutionIn(const Document& document) {
    return PicturesIn(document).resolution;
}

bool HasFadedShapes(const Document& document) {
    return PicturesIn(document).hasFadedShapes;
}

bool HasPicturesBetweenPoints(const Document& document) {
    return PicturesIn(document).areBetweenPoints;
}

double FinestResolutionOf(const std::vector<const Object*>& objects) {
    return PicturesAmong(objects).resolution;
}

bool ArePictures(const std::vector<const Object*>& objects) {
    return AreAlone(PicturesAmong(objects));
}

void NotePictures(Document& document) {
    const Pictures pictures = PicturesIn(document);
    if (!AreAlone(pictures) ||
        std::ranges::any_of(document.pages, [](const auto& page) { return HasDrawing(*page); }))
        return;
    document.properties[kResolutionProperty] = PageResolution(pictures);
    if (State<OpenList>().latestSized == document.reference) return;
    // Some modules put a picture in the middle of the page that there was, which it may be larger than.
    const auto [top, left, bottom, right] = *pictures.bounds;
    if (right <= left || bottom <= top) return;
    for (const auto& layer : document.layers)
        for (const Object& object : layer->objects) OffsetObject(object.reference, -left, -top);
    SetDocumentSize(right - left, bottom - top);
}

double PictureResolutionOf(const Document& document) {
    const auto found = document.properties.find(kResolutionProperty);
    if (found == document.properties.end()) return 0;
    const std::string& text = found->second;
    double resolution = 0;
    std::from_chars(text.data(), text.data() + text.size(), resolution);
    return resolution >= 1 && resolution <= kMostResolution ? resolution : 0;
}

// Scanned pages often have whole points, whatever their pictures have.
static bool IsNear(Fixed side, Fixed other) {
    return std::abs(int64_t(side) - other) < kFixedOne;
}

// Not when somebody has given the pages another size.
static bool EndsWherePicturesDo(const Document& document) {
    const std::optional<FixedRect> all = PicturesIn(document).bounds;
    return all && IsNear(all->top, 0) && IsNear(all->left, 0) && IsNear(all->right, document.width) &&
           IsNear(all->bottom, document.height);
}

bool HasSmallerPictures(const Document& document) {
    return document.pages.size() > 1 && PictureResolutionOf(document) && EndsWherePicturesDo(document) &&
           std::ranges::any_of(document.pages, [&](const auto& page) {
               const std::optional<FixedRect> own = PicturesOn(*page).bounds;
               return own && !(IsNear(own->right, document.width) && IsNear(own->bottom, document.height));
           });
}

FrontPictureSize::FrontPictureSize(Document& document)
    : document(document), width(document.width), height(document.height) {
    const auto resolution = document.properties.find(kResolutionProperty);
    if (document.pages.size() < 2 || resolution == document.properties.end() ||
        !EndsWherePicturesDo(document))
        return;
    const Pictures own = PicturesOn(*document.currentPage);
    if (own.resolution <= 0 || own.bounds->right <= 0 || own.bounds->bottom <= 0) return;
    if (own.others && (own.others->right - kFixedOne > own.bounds->right ||
                       own.others->bottom - kFixedOne > own.bounds->bottom))
        return; // somebody uses the rest of the page
    SetSize(document, own.bounds->right, own.bounds->bottom);
    former = std::exchange(resolution->second, PageResolution(own));
}

FrontPictureSize::~FrontPictureSize() {
    if (former.empty()) return;
    SetSize(document, width, height);
    document.properties[kResolutionProperty] = former;
}
