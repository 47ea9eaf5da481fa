// Objects that are turned images, clipped images, or transparent over something else: the file has none of
// these.
#include "Core/API/Drawing.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
bool IsUpright(ObjectRef object) {
    Matrix matrix;
    if (!host->GetObjectMatrix(object, &matrix)) return true;
    return matrix.m[0] > 0 && matrix.m[4] > 0 && matrix.m[1] == 0 && matrix.m[3] == 0;
}

// Whether the pixels alone, spread over the object's bounds, are what it shows.
bool ShowsItsPixels(ObjectRef object, const ImageDoc& image) {
    const bool isWhole = image.area.right == image.area.left;
    return isWhole && !(image.flags & kImageHasMask) && IsUpright(object) && !IsClipped(object) &&
           !IsTransparent(object);
}

double AreaOf(const FixedRect& bounds) {
    return (double(bounds.right) - bounds.left) / kFixedOne * (double(bounds.bottom) - bounds.top) /
           kFixedOne;
}

ObjectTransparency TransparencyOf(ObjectRef object) {
    ObjectTransparency transparency{255, 1};
    host->GetObjectTransparency(object, &transparency);
    return transparency;
}

// The other modes change colours on white paper, too.
bool ChangesOnPaper(ObjectRef object) {
    constexpr int16_t kMultiply = 2, kDarken = 8;
    const int16_t mode = TransparencyOf(object).transferMode;
    return mode > kMultiply && mode != kDarken;
}

// What the members show alone isn't what they show in a group that is transparent as a whole.
bool HasFaintMembersOrImages(ObjectRef group) {
    for (int32_t i = 0, count = host->CountMembers(group); i < count; ++i) {
        const ObjectRef member = host->GetMember(group, i);
        const bool isGroup = host->GetObjectKind(member) == kObjKindGroup;
        if (host->IsRasterObject(member) || IsTransparent(member) || IsClipped(member) ||
            (isGroup && HasFaintMembersOrImages(member)))
            return true;
    }
    return false;
}

// Pixels a point, those of the finest image in it; 0 without any.
double FinenessOf(ObjectRef object) {
    double finest = 0;
    if (host->GetObjectKind(object) == kObjKindGroup)
        for (int32_t i = 0, count = host->CountMembers(object); i < count; ++i)
            finest = std::max(finest, FinenessOf(host->GetMember(object, i)));
    const ImageRef image = host->IsRasterObject(object) ? ImageOf(object) : ImageRef();
    if (!image) return finest;
    FixedRect frame;
    Matrix matrix;
    host->GetObjectLocalBounds(object, &frame);
    host->GetObjectMatrix(object, &matrix);
    const auto side = [&](int i) { return double(matrix.m[i]) / kFixedOne; };
    const double area = AreaOf(frame) * std::abs(side(0) * side(4) - side(1) * side(3));
    return area > 0 ? std::sqrt(double(image->width) * image->height / area) : 1;
}

// A gradient or hatch, which would begin anew in what is left of a clipped shape.
bool HasSpecialFill(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindGroup)
        for (int32_t i = 0, count = host->CountMembers(object); i < count; ++i)
            if (HasSpecialFill(host->GetMember(object, i))) return true;
    const OwnerCode fill = host->GetFillKind(host->GetObjectFill(object));
    return kind != kObjKindLine && (fill == kFillGradient || fill == kFillHatch);
}

FixedRect DrawnBounds(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectDrawnBounds(object, &bounds);
    return bounds;
}

bool DoMeet(const FixedRect& a, const FixedRect& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

bool LiesOverOthers(const Writer& writer, ObjectRef object) {
    const FixedRect bounds = DrawnBounds(object);
    return std::ranges::any_of(writer.shownObjects,
                               [&](const ShownObject& other) { return DoMeet(other.bounds, bounds); });
}

// Transparent by a mask, not evenly.
bool IsFaded(ObjectRef object) {
    const AcquiredSuite<ObjectTransparencySuite> images("KTR ZV Object Transparency Suite");
    const AcquiredSuite<ObjectAttributeSuite> masks("KTR ZV ObjectAttribute Suite");
    return (images && images->GetObjectTransparencyMask(object)) ||
           (masks && masks->GetMaskObject(object) != kNoObject);
}

// What a clip leaves of an image, up to the edges of pixels, which stay as sharp as they are.
FixedRect SeenPixels(const FixedRect& image, const FixedRect& seen, double fineness) {
    const auto edge = [&](Fixed start, Fixed side, double (*round)(double)) {
        const double pixels = round((double(side) - start) / kFixedOne * fineness);
        return start + host->ConvertDoubleToFixed(pixels / fineness);
    };
    return {std::max(image.top, edge(image.top, seen.top, std::floor)),
            std::max(image.left, edge(image.left, seen.left, std::floor)),
            std::min(image.bottom, edge(image.top, seen.bottom, std::ceil)),
            std::min(image.right, edge(image.left, seen.right, std::ceil))};
}

PagePicture PictureOf(ObjectRef object) {
    constexpr double kUsualFineness = 150 / 72.0;
    const double fineness = FinenessOf(object); // shapes and words beside coarse images stay sharp
    PagePicture picture{DrawnBounds(object),
                        host->IsRasterObject(object) ? fineness : std::max(fineness, kUsualFineness)};
    // An image ends with its pixels; shapes have lines around them.
    if (host->IsRasterObject(object)) {
        FixedRect image;
        host->GetObjectPlacedBounds(object, &image);
        picture.bounds = SeenPixels(image, picture.bounds, picture.fineness);
    }
    return picture;
}

double CountPixels(const PagePicture& picture) {
    return AreaOf(picture.bounds) * picture.fineness * picture.fineness;
}

PagePicture Join(const PagePicture& a, const PagePicture& b) {
    return {{std::min(a.bounds.top, b.bounds.top), std::min(a.bounds.left, b.bounds.left),
             std::max(a.bounds.bottom, b.bounds.bottom), std::max(a.bounds.right, b.bounds.right)},
            std::max(a.fineness, b.fineness)};
}

// Onto white paper, in the order in which the file has them.
Status DrawShownObjects(const Writer& writer, const FixedRect& bounds, const PSPixelMap& pixels) {
    constexpr int32_t kSmoothest = 4;
    Owned<OffscreenRef, &HostProcs::DisposeOffscreen> offscreen;
    if (const Status status = host->NewOffscreenForPixels(&pixels, offscreen.Receive())) return status;
    host->SetOffscreenAntialiasing(offscreen.Get(), kSmoothest);
    const Status status = host->BeginOffscreenDrawing();
    const OnExit end([] { host->EndOffscreenDrawing(0); });
    if (status) return status;
    if (!host->LockOffscreen(offscreen.Get())) return kOutOfMemory;
    const OnExit unlock([&] { host->UnlockOffscreen(offscreen.Get()); });
    const auto scale = [](int32_t count, Fixed from, Fixed to) {
        return host->ConvertDoubleToFixed(count / ((double(to) - from) / kFixedOne));
    };
    const ViewDrawProcs& view = *hostGlobals->currentView->drawProcs;
    view.SetViewScale(scale(pixels.bounds.right, bounds.left, bounds.right),
                      scale(pixels.bounds.bottom, bounds.top, bounds.bottom));
    view.SetViewOrigin({bounds.top, bounds.left});
    for (const ShownObject& shown : writer.shownObjects)
        if (DoMeet(shown.bounds, bounds)) host->DrawObject(shown.object);
    return kNoError;
}

void WritePicture(Writer& writer, const PagePicture& picture) {
    constexpr double kMostPixels = 1 << 26, kLongestSide = 30000;
    const FixedRect& bounds = picture.bounds;
    const double fineness =
        std::min(picture.fineness, std::sqrt(kMostPixels / std::max(AreaOf(bounds), 1.0)));
    const auto pixels = [&](Fixed from, Fixed to) {
        return int32_t(std::clamp(std::round((double(to) - from) / kFixedOne * fineness), 1.0, kLongestSide));
    };
    const PixelSize size{pixels(bounds.left, bounds.right), pixels(bounds.top, bounds.bottom)};
    AddImage(writer, bounds, size, 24, nullptr, [&](uint8_t* topRow, int32_t rowStep) {
        for (int32_t y = 0; y < size.height; ++y)
            std::fill_n(topRow + ptrdiff_t(y) * rowStep, 3 * size.width, 0xFF);
        const PSPixelMap map{1, {0, 0, size.height, size.width}, kRgbMode, rowStep, 3, -1, topRow + 2};
        return DrawShownObjects(writer, bounds, map);
    });
}
} // namespace

bool IsTransparent(ObjectRef object) {
    const ObjectTransparency transparency = TransparencyOf(object);
    return transparency.opacity != 255 || transparency.transferMode > 1 || IsFaded(object);
}

bool ShowsOthersThrough(const Writer& writer, ObjectRef object) {
    return IsTransparent(object) && (LiesOverOthers(writer, object) || ChangesOnPaper(object));
}

// Most texts stay texts. What is evenly transparent over bare paper has a colour that does.
bool NeedsPicture(const Writer& writer, ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (host->IsRasterObject(object)) {
        const ImageRef image = ImageOf(object);
        return image && !ShowsItsPixels(object, *image);
    }
    if (kind == kObjKindText && !IsClipped(object) && !IsFaded(object) && !ChangesOnPaper(object))
        return false;
    return (IsClipped(object) && (FinenessOf(object) > 0 || HasSpecialFill(object))) || IsFaded(object) ||
           ShowsOthersThrough(writer, object) ||
           (kind == kObjKindGroup && IsTransparent(object) && HasFaintMembersOrImages(object));
}

RGBColor GroundOf(const Writer& writer, ObjectRef object) {
    constexpr int32_t kSide = 16; // pixels, whose mean it is
    if (!LiesOverOthers(writer, object)) return kWhite;
    std::vector<uint8_t> pixels(size_t(3) * kSide * kSide, 0xFF);
    const PSPixelMap map{1, {0, 0, kSide, kSide}, kRgbMode, 3 * kSide, 3, 1, pixels.data()};
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    if (DrawShownObjects(writer, bounds, map)) return kWhite;
    int32_t sums[3] = {};
    for (size_t i = 0; i < pixels.size(); ++i) sums[i % 3] += pixels[i];
    const auto mean = [&](int plane) { return uint16_t(sums[plane] * 257 / (kSide * kSide)); };
    return {mean(0), mean(1), mean(2)};
}

void AddShownObject(Writer& writer, ObjectRef object) {
    writer.shownObjects.push_back({object, DrawnBounds(object)});
}

// One picture takes the place of two that overlap so far that it has no more pixels than both.
void ShowInPicture(Writer& writer, ObjectRef object) {
    std::vector<PagePicture>& waiting = writer.waitingPictures;
    PagePicture picture = PictureOf(object);
    const FixedRect& bounds = picture.bounds;
    if (bounds.bottom <= bounds.top && bounds.right <= bounds.left) return; // its clip hides all of it
    const auto canJoin = [&](const PagePicture& other) {
        return DoMeet(other.bounds, picture.bounds) &&
               CountPixels(Join(other, picture)) <= CountPixels(other) + CountPixels(picture);
    };
    for (auto other = waiting.begin(); (other = std::ranges::find_if(waiting, canJoin)) != waiting.end();) {
        picture = Join(*other, picture);
        waiting.erase(other);
    }
    waiting.push_back(picture);
    AddShownObject(writer, object);
}

void WriteWaitingPictures(Writer& writer) {
    for (const PagePicture& picture : std::exchange(writer.waitingPictures, {}))
        WritePicture(writer, picture);
}
