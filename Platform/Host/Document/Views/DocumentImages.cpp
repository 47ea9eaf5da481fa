// Pages and objects as raster images of their own, for exports.
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/Pictures.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/PaintedBounds.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Strings/Strings.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <string>
#include <utility>

namespace {

// The objects that a request names, in drawing order.
std::vector<const Object*> ObjectsOf(const RenderRequest& request, const Document& document) {
    std::vector<const Object*> objects;
    for (const PageLayer& shown : document.currentPage->layers) {
        const int32_t number = shown.layer->number.value;
        const auto isListed = [&] {
            for (int32_t i = 1; request.layers && i <= request.layers[0]; i++)
                if (request.layers[i] == number) return true;
            return false;
        };
        if (request.scope == kRenderLayers ? !isListed() : !shown.isVisible) continue;
        for (const Object& object : shown.layer->objects)
            if (request.scope != kRenderSelection || object.IsSelected()) objects.push_back(&object);
    }
    return objects;
}

// Pictures that are all there is have no paper under them.
bool HasPaper(const RenderRequest& request, const std::vector<const Object*>& objects) {
    const bool areAlone =
        request.scope == kRenderPage ? PictureResolutionOf(*objects[0]->document) > 0 : ArePictures(objects);
    return State<RenderDefaults>().hasPaper.value_or(!areAlone &&
                                                     !(request.renderFlag & kRenderWithoutPaper));
}

// For an area of the page with some objects.
double DotsPerInch(const FixedRect& area, int16_t scope, const std::vector<const Object*>& objects) {
    const bool isExact = State<RenderDefaults>().isExact;
    const double finest = FinestResolutionOf(objects);
    // Pictures that are all there is keep their pixels, wherever they lie.
    const bool isOwn = scope != kRenderPage && !isExact && ArePictures(objects);
    return std::min(isOwn ? finest : WantedResolution(*CurrentDocument(), area),
                    MostDotsPerInch(area, finest == 0 && !isExact));
}

FixedRect AreaOf(const RenderRequest& request, const std::vector<const Object*>& objects) {
    if (request.scope == kRenderPage) return PageArea(*CurrentDocument()->currentPage);
    FixedRect placed = PlacedBounds(*objects[0]);
    for (const Object* object : objects) placed = Union(placed, PlacedBounds(*object));
    const double scale = DotsPerInch(placed, request.scope, objects) / 72;
    std::optional<FixedRect> area;
    for (const Object* object : objects)
        if (const std::optional<FixedRect> painted = PaintedBounds(*object, scale))
            area = area ? Union(*area, *painted) : painted;
    return area.value_or(placed);
}

// Upright and not faded. What its own pixels, its mask or a clip path let through is no matter here.
bool IsPlainPicture(const Object& object) {
    const PaintContents* contents = PaintContentsOf(object.reference);
    if (!contents || !contents->image || !IsDrawn(object) || object.document->axes) return false;
    const std::optional<Matrix> matrix = PlacedMatrix(object);
    const Affine placed = matrix ? ToAffine(*matrix) : Affine();
    ObjectTransparency transparency;
    GetObjectTransparency(object.reference, &transparency);
    const PixelRect& part = contents->image->area;
    return placed.hv == 0 && placed.vh == 0 && placed.hh > 0 && placed.vv > 0 && part.right == part.left &&
           transparency.opacity == 255 && transparency.transferMode <= 1 &&
           GetMaskObject(object.reference) == kNoObject;
}

bool IsClipped(const Object& object) {
    return GetClipPathObject(object.reference) != kNoObject;
}

bool IsTransparent(const PaintContents& contents) {
    return contents.mask || MaskChannelOf(contents.image);
}

bool Fills(const Object& object, const FixedRect& area) {
    // Scanned pages often have whole points, whatever their picture has.
    const Fixed tolerance = PictureResolutionOf(*object.document) ? kFixedOne : kFixedOne / 100;
    const FixedRect bounds = PlacedBounds(object);
    const auto is = [=](Fixed side, Fixed other) { return std::abs(int64_t(side) - other) < tolerance; };
    return is(bounds.top, area.top) && is(bounds.left, area.left) && is(bounds.bottom, area.bottom) &&
           is(bounds.right, area.right);
}

// Whether its pixels are as wide as high on the page, unlike those of many faxes.
bool HasSquarePixels(const PictureState& picture, const FixedRect& bounds) {
    constexpr double kTolerance = 0.05;
    const double width = ToPoints(bounds.right - bounds.left) / WidthOf(picture),
                 height = ToPoints(bounds.bottom - bounds.top) / HeightOf(picture);
    return std::abs(width - height) <= kTolerance * height;
}

// One pixel of the picture for each that an image of it gets.
bool HasWantedSize(const Object& object, const PictureState& picture, int16_t scope) {
    const FixedRect bounds = PlacedBounds(object);
    const bool isAlone =
        scope != kRenderPage || (PictureResolutionOf(*object.document) && HasSquarePixels(picture, bounds));
    if (isAlone && !State<RenderDefaults>().isExact) return true;
    const double scale = WantedResolution(*object.document, bounds) / 72;
    const auto isOneToOne = [=](int32_t pixels, Fixed length) {
        return std::abs(ToPoints(length) * scale - pixels) < 0.5;
    };
    return isOneToOne(WidthOf(picture), bounds.right - bounds.left) &&
           isOneToOne(HeightOf(picture), bounds.bottom - bounds.top);
}

bool Takes(const RenderRequest& request, ImageMode mode) {
    return request.acceptedModes >> mode & 1;
}

bool ShowsOwnPixels(ObjectRef reference, const RenderRequest* request) {
    const Object* object = FindObject(reference);
    if (!object || !IsPlainPicture(*object)) return false;
    if (IsClipped(*object) && !(request->renderFlag & kRenderWithClipPath)) return false;
    const PaintContents& contents = *PaintContentsOf(reference);
    if (const std::optional<ImageMode> mode = State<RenderDefaults>().mode;
        mode && *mode != contents.image->mode)
        return false;
    return (request->scope != kRenderPage || Fills(*object, PageArea(*object->document->currentPage))) &&
           HasWantedSize(*object, contents, request->scope) &&
           !(IsTransparent(contents) && HasPaper(*request, {object}));
}

// The image of an object that is one already, in a mode that the caller takes.
ImageRef OwnImage(const std::vector<const Object*>& objects, const RenderRequest& request) {
    if (objects.size() != 1 || !ShowsOwnPixels(objects[0]->reference, &request)) return nullptr;
    const PaintContents& contents = *PaintContentsOf(objects[0]->reference);
    return !contents.mask && Takes(request, contents.image->mode) ? WholeImageOf(contents) : ImageRef{};
}

// The same picture in another mode. It lies over white.
Status MakeInMode(ImageMode mode, ImageRef image, double dotsPerInch, ImageRef* result) {
    RgbImage pixels = ReadImage(image);
    std::vector<uint8_t> opacity = pixels.opacity;
    pixels.LayOn(255);
    pixels.opacity = std::move(opacity);
    return MakeImage(pixels, mode, dotsPerInch, result);
}

// Pixels of a strip.
struct StripPart {
    const uint32_t* first;
    ptrdiff_t rowPixels;
    int32_t height, width;

    template <class Row> bool EachRow(Row row) const {
        for (int32_t y = 0; y < height; y++)
            if (!row(first + y * rowPixels, y)) return false;
        return true;
    }
    bool HasOneColor() const {
        return EachRow([&](const uint32_t* row, int32_t) {
            uint32_t differences = 0;
            for (int32_t x = 0; x < width; x++) differences |= row[x] ^ *first;
            return (differences & 0xffffff) == 0;
        });
    }
};

// An image in the making. What has one colour in a strip takes no memory.
class DrawnImage {
public:
    DrawnImage(SIZE size, ImageMode mode, bool isOpaque) : mode(mode) {
        status = NewImageDoc(kRgbMode, size.cy, size.cx, !isOpaque, &image);
    }
    ~DrawnImage() { DisposeImageDoc(image); }
    DrawnImage(const DrawnImage&) = delete;

    // The strip begins with a tile.
    void TakeStrip(int32_t top, Surface& strip) {
        const Channel& tiles = *FindChannel(image->channels[0].channel);
        const int32_t end = std::min(top + strip.Height(), image->height);
        if (MaskChannelOf(image)) // the colours lie over white
            for (uint32_t& pixel : std::span(strip.Row(0), size_t(strip.Width()) * size_t(strip.Height())))
                pixel += (255 - (pixel >> 24)) * 0x010101;
        for (int32_t row = top; row < end; row += kTileSide)
            for (int32_t column = 0; column < image->width; column += kTileSide) {
                const int32_t tile = tiles.TileAt(row, column);
                const PixelRect place = tiles.TileRect(tile);
                const StripPart part{strip.Row(row - top) + column, strip.Width(), place.bottom - place.top,
                                     place.right - place.left};
                TakeColors(part, tile, place);
                if (MaskChannelOf(image)) TakeOpacity(part, tile, place);
            }
    }

    Status Finish(double dotsPerInch, ImageRef* result) {
        if (MaskChannelOf(image) && !isTransparent) {
            DisposeChannel(image->channels[--image->channelCount].channel);
            image->flags &= ~kImageHasMask;
        }
        if (mode != kRgbMode) return MakeInMode(mode, image, dotsPerInch, result);
        image->hResolution = image->vResolution = ToFixed(dotsPerInch);
        *result = std::exchange(image, nullptr);
        return kNoError;
    }

    Status status;

private:
    void TakeColors(const StripPart& part, int32_t tile, const PixelRect& place) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(part.first); // blue, green, red, opacity
        const bool isPlain = part.HasOneColor();
        for (int32_t i = 0; i < 3; i++) {
            Channel& channel = *FindChannel(image->channels[i].channel);
            if (isPlain)
                channel.SetTileValue(tile, bytes[2 - i]);
            else
                channel.Write(place, bytes + 2 - i, part.rowPixels * 4, 4);
        }
    }

    void TakeOpacity(const StripPart& part, int32_t tile, const PixelRect& place) {
        uint32_t least = 255, most = 0;
        part.EachRow([&](const uint32_t* row, int32_t) {
            for (const uint32_t pixel : std::span(row, size_t(part.width)))
                least = std::min(least, pixel >> 24), most = std::max(most, pixel >> 24);
            return true;
        });
        isTransparent = isTransparent || least < 255;
        if (least == most)
            MaskChannelOf(image)->SetTileValue(tile, uint8_t(most));
        else
            MaskChannelOf(image)->Write(place, reinterpret_cast<const uint8_t*>(part.first) + 3,
                                        part.rowPixels * 4, 4);
    }

    const ImageMode mode;
    ImageRef image;
    bool isTransparent = false;
};

// An object, and the rows of the picture that it may reach.
struct DrawnObject {
    ObjectRef object;
    double top, bottom;
};

std::vector<DrawnObject> RowsOf(const std::vector<const Object*>& objects, const FixedRect& area,
                                double scale) {
    std::vector<DrawnObject> drawn;
    for (const Object* object : objects) {
        constexpr double kThinLine = 1; // pixel
        const FixedRect reach = OuterBounds(*object);
        const auto row = [&](Fixed place) { return (ToPoints(place) - ToPoints(area.top)) * scale; };
        drawn.push_back(object->document->axes ? DrawnObject{object->reference, -INFINITY, INFINITY}
                                               : DrawnObject{object->reference, row(reach.top) - kThinLine,
                                                             row(reach.bottom) + kThinLine});
    }
    return drawn;
}

// Says when there are fewer dots than were wanted. Pictures that lie there have their own.
void TellLimits(const std::vector<const Object*>& objects, const FixedRect& area, double dots, SIZE size) {
    constexpr double kRounding = 0.999;
    if (dots >= kRounding * WantedResolution(*CurrentDocument(), area)) return;
    std::string text;
    if (State<RenderDefaults>().isExact)
        text = "No side of a picture has more than " + std::to_string(kLongestSide) +
               " pixels, so this one is " + std::to_string(size.cx) + " wide.";
    else if (FinestResolutionOf(objects) == 0)
        text = "This page is so large that its picture has " + WriteNumber(dots, 1) +
               " pixels an inch. Choose a resolution or a width for another size.";
    if (!text.empty()) ShowNotice(text.c_str(), "OK");
}

// Strip by strip: fresh memory for all of a large page would cost more than drawing it, and the user may want
// to stop meanwhile.
Status Draw(const std::vector<const Object*>& objects, const FixedRect& area, bool hasPaper, ImageMode mode,
            double dots, ImageRef* result) {
    constexpr int32_t kStripRows = 3 * kTileSide;
    const bool isOpaque = hasPaper || !HasMatte(mode);
    const SIZE size = PictureSize(area, dots / 72);
    const PictureScale scale = ScaleToFill(area, dots / 72);
    TellLimits(objects, area, dots, size);
    const int32_t stripRows = std::min<int32_t>(kStripRows, size.cy);
    const auto strip = std::make_shared<Surface>(size.cx, stripRows);
    DrawnImage image(size, mode, isOpaque);
    if (image.status != kNoError) return image.status;
    const std::vector<DrawnObject> drawn = RowsOf(objects, area, scale.v);
    const Purpose& purpose = CurrentView().purpose;
    const OwnDrawing own(isOpaque ? purpose.Picture() : purpose.PictureOnNothing());
    for (int32_t top = 0; top < size.cy; top += stripRows) {
        if (isOpaque)
            FillPicture(strip, hasPaper ? ColorOf(CurrentDocument()->paperColor) : 0xffffff);
        else
            std::fill_n(strip->Row(0), ptrdiff_t(size.cx) * stripRows, Surface::kClear);
        const auto drawObjects = [&] {
            for (const auto& [object, first, last] : drawn)
                if (first < top + stripRows && last > top && !IsUserCancel()) DrawObject(object);
        };
        DrawOnPicture(strip, area, scale, drawObjects, top);
        if (IsUserCancel()) return kUserCanceled;
        image.TakeStrip(top, *strip);
    }
    return image.Finish(dots, result);
}

Status RenderToImageDoc(const RenderRequest* request, ImageRef* image, int32_t, const RenderOptions*,
                        int32_t* resolution) {
    *image = nullptr;
    const Document* document = CurrentDocument();
    if (!document) return kBadParameter;
    const std::vector<const Object*> objects = ObjectsOf(*request, *document);
    if (objects.empty()) return kBadParameter;
    const FixedRect area = AreaOf(*request, objects);
    const double dots = DotsPerInch(area, request->scope, objects);
    if (resolution) *resolution = int32_t(std::lround(dots));
    if (const ImageRef own = OwnImage(objects, *request)) return DuplicateImageDoc(own, image);

    const ImageMode mode = State<RenderDefaults>().mode.value_or(ImageMode(request->targetMode));
    Status status = Draw(objects, area, HasPaper(*request, objects), mode, dots, image);
    if (status != kNoError || Takes(*request, mode)) return status;
    // A format without the wanted mode gets its look, such as a JPEG file in black and white.
    const ImageRef drawn = std::exchange(*image, nullptr);
    status = MakeInMode(Takes(*request, kGrayMode) ? kGrayMode : ImageMode(request->targetMode), drawn, dots,
                        image);
    DisposeImageDoc(drawn);
    return status;
}

int32_t BeginRenderBatch() {
    return 0;
}

} // namespace

double MostDotsPerInch(const FixedRect& area, bool isDrawing) {
    constexpr double kLargestPage = 8192, kSideOfPlan = 2048; // points, and pixels of what is larger
    const double side = ToPoints(std::max(area.right - area.left, area.bottom - area.top));
    return 72 * (isDrawing && side > kLargestPage ? kSideOfPlan : kLongestSide) / side;
}

double WantedResolution(const Document& document, const FixedRect& area) {
    const RenderDefaults& defaults = State<RenderDefaults>();
    if (defaults.width) return 72 * defaults.width / std::max(ToPoints(area.right - area.left), 1e-3);
    const double own = PictureResolutionOf(document);
    return own && !defaults.isExact ? own : defaults.dotsPerInch;
}

void BuildDocumentImages(ViewProcs& procs) {
    procs.RenderToImageDoc = RenderToImageDoc;
    procs.BeginRenderBatch = BeginRenderBatch;
    TableOfHostSuite<PaintObjectSuite>().ShowsOwnPixels = ShowsOwnPixels;
    DoesNothing(procs.EndRenderBatch);
}
