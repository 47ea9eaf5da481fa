#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/DrawnPixels.h"
#include "Platform/Host/Document/Views/ExportedInks.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/PictureSource.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Document/Views/Sampling.h"
#include "Platform/Host/Document/Views/ShownChannels.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Windows/Gdi/Surface.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int32_t kFarAway = 1 << 28; // from any pixel

Affine PixelsToDevice(int32_t height, int32_t width, const FixedRect& frame) {
    const double top = ToPoints(frame.top), left = ToPoints(frame.left);
    const Affine toFrame{(ToPoints(frame.right) - left) / width,  0,    0,
                         (ToPoints(frame.bottom) - top) / height, left, top};
    return Compose(ToDevice(*hostGlobals->currentView->settings), toFrame);
}

// The pixels of the device that are drawn now.
PixelRect ClipBox() {
    constexpr int32_t kLongestDevice = 1 << 15;
    constexpr PixelRect kAll{-kLongestDevice, -kLongestDevice, kLongestDevice, kLongestDevice};
    if (const std::optional<PixelRect> page = ExportedArea()) return *page;
    const HDC context = hostGlobals->currentView->settings->context;
    RECT clip;
    if (!context || GetClipBox(context, &clip) == ERROR_REGION) return kAll;
    return {clip.top, clip.left, clip.bottom, clip.right};
}

// The pixels of an upright picture: those whose middle it has, and never none.
PixelRect WholePixels(const Affine& toDevice, int32_t height, int32_t width) {
    const auto pixel = [](double edge) {
        return int32_t(std::ceil(std::clamp<double>(edge, -kFarAway, kFarAway) - 0.5));
    };
    const int32_t top = pixel(toDevice.v), left = pixel(toDevice.h);
    return {top, left, std::max(pixel(toDevice.v + toDevice.vv * height), top + 1),
            std::max(pixel(toDevice.h + toDevice.hh * width), left + 1)};
}

// If each pixel of an upright picture falls on one of the device, it is moved to lie exactly there.
bool LiesOneToOne(const PictureSource& picture, Affine& toDevice) {
    constexpr double kMostDrift = 0.2; // the scale of a view is rounded
    if (std::abs((toDevice.hh - 1) * picture.width) > kMostDrift ||
        std::abs((toDevice.vv - 1) * picture.height) > kMostDrift)
        return false;
    toDevice = Translation(std::ceil(toDevice.h - 0.5), std::ceil(toDevice.v - 0.5));
    return true;
}

// An area of the device with the picture on it, block by block: a core needs no more of the picture at once
// than lies under its block, however it is turned.
RgbImage OnDevice(const PictureSource& picture, const Affine& toDevice, const PixelRect& area,
                  PictureEdge edge, bool isSmooth) {
    const std::optional<Affine> toPicture = Inverse(toDevice);
    if (!toPicture || IsEmpty(area)) return {};
    RgbImage drawn;
    drawn.height = area.bottom - area.top, drawn.width = area.right - area.left;
    drawn.top = area.top, drawn.left = area.left;
    drawn.samples = picture.samples;
    const size_t pixels = size_t(drawn.height) * size_t(drawn.width);
    drawn.pixels.resize(pixels * size_t(picture.samples), 255);
    if (!picture.isOpaque || edge != PictureEdge::kNone) drawn.opacity.resize(pixels);

    const Sampler sampler(*toPicture, picture.height, picture.width, edge, isSmooth);
    constexpr int32_t kBlocksAtOnce = 64; // before somebody looks whether the user wants to stop
    const int32_t side = sampler.BlockSide(), across = (drawn.width + side - 1) / side,
                  count = (drawn.height + side - 1) / side * across;
    for (int32_t first = 0; first < count && !IsUserCancel(); first += kBlocksAtOnce)
        ParallelFor(std::min(kBlocksAtOnce, count - first), [&](int32_t i) {
            const int32_t top = area.top + (first + i) / across * side,
                          left = area.left + (first + i) % across * side;
            const PixelRect block = Intersect({top, left, top + side, left + side}, area),
                            part = sampler.PartFor(block);
            if (!IsEmpty(part)) sampler.Sample(picture.read(part), block, drawn);
        });
    return drawn;
}

// The place of the image is in pixels of its own. No matrix applies.
void DrawInFrame(RgbImage& image, const Affine& toDevice) {
    const Affine toPage = Compose(Inverse(PageToView()).value_or(Affine{}), toDevice);
    const ZVFixedPoint first = ToFixedPoint(toPage({double(image.left), double(image.top)})),
                       last = ToFixedPoint(
                           toPage({double(image.left + image.width), double(image.top + image.height)}));
    const FixedRect frame{first.v, first.h, last.v, last.h};
    const PSPixelMap map = image.Map();
    CurrentView().drawProcs.DrawViewImageInRect(&map, &frame, nullptr, nullptr);
}

void DrawUprightInFrame(const PictureSource& picture, const Affine& toDevice) {
    const std::optional<Affine> toPicture = Inverse(toDevice);
    if (!toPicture) return;
    const PixelRect part =
        Intersect({0, 0, picture.height, picture.width}, BoundsAfter(*toPicture, ClipBox(), kFarAway));
    if (IsEmpty(part)) return;
    for (const PixelRect& each : PartsForExporter(part, true)) {
        RgbImage image = picture.read(each);
        DrawInFrame(image, toDevice);
    }
}

// A picture that is turned comes upright, clipped to its outline, with pixels whose side is so many of the
// device's.
void DrawWithinOutline(const PictureSource& picture, const Affine& toDevice, double side) {
    const Affine smaller{1 / side, 0, 0, 1 / side, 0, 0}, toUpright = Compose(smaller, toDevice);
    constexpr double kDrift = 0.01; // matrices aren't exact
    const PixelRect area =
        Intersect(BoundsAfter(toUpright, {0, 0, picture.height, picture.width}, kFarAway, kDrift),
                  BoundsAfter(smaller, ClipBox(), kFarAway));
    if (IsEmpty(area)) return;

    const Affine toPage = Compose(Inverse(PageToView()).value_or(Affine{}), toDevice);
    const double right = picture.width, bottom = picture.height;
    ViewPath outline;
    outline.AddPolygon({toPage({0, 0}), toPage({right, 0}), toPage({right, bottom}), toPage({0, bottom})});
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.BeginViewClip();
    LowerPath(kDrawClip, outline);
    procs.SetViewClip();
    for (const PixelRect& part : PartsForExporter(area, true)) {
        RgbImage upright = OnDevice(picture, toUpright, part, PictureEdge::kNone, true);
        if (upright.pixels.empty()) break;
        const PSPixelMap map = upright.Map();
        if (side == 1)
            procs.DrawViewImage(&map, &map.bounds, upright.top, upright.left, nullptr, nullptr, 1);
        else
            DrawInFrame(upright, {side, 0, 0, side, 0, 0});
    }
    procs.EndViewClip();
}

// Whoever takes images in their frames over gets no more pixels than there are. He and PostScript can clip
// what is turned. All else goes on in the device's pixels.
bool DrawForExporter(const PictureSource& picture, const Affine& toDevice, bool isUpright) {
    View& view = CurrentView();
    const bool takesFrames = view.drawProcs.DrawViewImageInRect != standardDrawProcs.DrawViewImageInRect,
               takesClips = takesFrames || view.drawProcs.ViewPrinterLanguage() == kPostScriptLanguage;
    if (!picture.isOpaque || !(isUpright ? takesFrames : takesClips)) return false;

    constexpr double kAsLarge = 0.999; // as a pixel of the device, or nearly so
    const double side = std::min(std::hypot(toDevice.hh, toDevice.hv), std::hypot(toDevice.vh, toDevice.vv));
    if (isUpright && side < kAsLarge) return false;
    const ViewSettings before = view.settings;
    view.settings.hasMatrix = view.settings.hasAxes = 0;
    if (isUpright)
        DrawUprightInFrame(picture, toDevice);
    else
        DrawWithinOutline(picture, toDevice, takesFrames ? std::max(side, 1.0) : 1);
    view.settings = before;
    return true;
}

RgbImage SmallCopy(const PictureSource& picture, const Affine& toDevice, const PixelRect& area,
                   PictureEdge edge) {
    constexpr double kSide = 512;
    const double scale = kSide / std::max(area.bottom - area.top, area.right - area.left);
    const Affine smaller{scale, 0, 0, scale, 0, 0};
    RgbImage copy =
        OnDevice(picture, Compose(smaller, toDevice), BoundsAfter(smaller, area, kFarAway), edge, true);
    copy.opacity.resize(copy.pixels.size() / size_t(copy.samples), 255);
    return copy;
}

void DrawPicture(PictureSource picture, const FixedRect& frame, int16_t mode, bool isSmooth = true) {
    if (picture.height < 1 || picture.width < 1) return;
    const View& view = CurrentView();
    Affine toDevice = PixelsToDevice(picture.height, picture.width, frame);
    const bool isUpright = Straighten(picture, toDevice);
    const bool isOneToOne = isUpright && LiesOneToOne(picture, toDevice);
    if (!isOneToOne && mode <= 1 && DrawForExporter(picture, toDevice, isUpright)) return;
    const PixelRect area = isUpright ? WholePixels(toDevice, picture.height, picture.width)
                                     : BoundsAfter(toDevice, {0, 0, picture.height, picture.width}, kFarAway);
    const bool hasSteps = DrawsPixels(view) && !IsAntialiased(view.settings.context);
    const PictureEdge outline = hasSteps ? PictureEdge::kStepped : PictureEdge::kSoft,
                      edge = isUpright ? PictureEdge::kNone : outline;
    const auto draw = [&](const PixelRect& part) {
        RgbImage drawn = OnDevice(picture, toDevice, part, edge, isSmooth);
        if (drawn.pixels.empty()) return;
        const PSPixelMap map = drawn.Map();
        const PSPixelMap mask{1, map.bounds, kGrayMode, drawn.width, 1, 1, drawn.opacity.data()};
        const bool isOpaque = std::ranges::all_of(drawn.opacity, [](uint8_t level) { return level == 255; });
        view.drawProcs.DrawViewImage(&map, &map.bounds, drawn.top, drawn.left, nullptr,
                                     isOpaque ? nullptr : &mask, mode);
    };
    const PixelRect seen = Intersect(area, ClipBox());
    const bool isPlain = picture.isOpaque && edge == PictureEdge::kNone && mode <= 1;
    const std::vector<PixelRect> parts = PartsForExporter(seen, isPlain);
    std::optional<ImageInParts> together;
    if (parts.size() > 1 && !isPlain) together.emplace(seen, SmallCopy(picture, toDevice, seen, edge));
    for (const PixelRect& part : parts) draw(part);
}

// Previews are looked at closely, so an enlarged image shows its pixels.
Status DrawImageInRect(ImageRef image, const FixedRect* rect) {
    if (RecordImage(image, *rect)) return kNoError;
    const PictureSource picture = InDrawnInks(SourceOf(image, 0, HandsImagesOn(CurrentView())));
    if (picture.height == 0) return kBadParameter;
    DrawPicture(picture, *rect, 1, false);
    return kNoError;
}
} // namespace

void DrawRgbImage(const RgbImage& image, const FixedRect& frame, int16_t mode) {
    DrawPicture(SourceOf(image), frame, mode);
}

PSPixelMap RgbImage::Map() {
    return {1, {0, 0, height, width}, samples == 4 ? kCmykMode : kRgbMode, width * samples, samples,
            1, pixels.data()};
}

void RgbImage::LayOn(uint8_t ground) {
    for (size_t i = 0; i < opacity.size(); i++)
        for (size_t c = 0; c < 3; c++) {
            uint8_t& value = pixels[i * 3 + c];
            value = uint8_t((value * opacity[i] + ground * (255 - opacity[i]) + 127) / 255);
        }
    opacity.clear();
}

void RgbImage::Fade(int strength) {
    if (strength == 255) return;
    if (opacity.empty()) opacity.resize(pixels.size() / size_t(samples), 255);
    for (uint8_t& value : opacity) value = uint8_t((value * strength + 127) / 255);
}

ImageRef PaintImageOf(ObjectRef object) {
    const PaintContents* contents = PaintContentsOf(object);
    return contents ? contents->image : ImageRef{};
}

// The window makes do with the small copy of a linked picture, unless it is being painted on.
static ImageRef ShownImageOf(const PaintContents& contents, bool isPainted) {
    if (!CurrentView().purpose.IsForWindow()) return WholeImageOf(contents);
    return isPainted ? contents.Painted() : contents.image;
}

// What of the image can be seen in this frame, with all that paint mode shows beside its pixels. A small
// change in a large picture is so drawn quickly.
static RgbImage ReadPaintedPart(ImageRef image, const FixedRect& frame) {
    const PictureSource picture = SourceOf(image, HiddenColors(image), false);
    const PixelRect whole{0, 0, picture.height, picture.width};
    const std::optional<Affine> toImage = Inverse(PixelsToDevice(whole.bottom, whole.right, frame));
    const PixelRect seen = toImage ? BoundsAfter(*toImage, ClipBox(), kFarAway) : whole;
    const PixelRect part = Intersect(whole, {seen.top - 2, seen.left - 2, seen.bottom + 2, seen.right + 2});
    if (IsEmpty(part)) return {};
    RgbImage shown = picture.read(part);
    shown.wholeHeight = whole.bottom, shown.wholeWidth = whole.right;
    ShowChannelsThatAreOn(image, shown);
    for (ViewAddition* const addition : ViewAdditions()) addition->AddToImage(image, shown);
    return shown;
}

void DrawPaintObject(ObjectRef object) {
    const PaintContents* contents = PaintContentsOf(object);
    if (!contents) return;
    FixedRect frame;
    GetObjectLocalBounds(object, &frame);
    const View& view = CurrentView();
    const PaintDocument* const paint = FindPaintDocumentOf(object);
    if (DrawnSketch() != Sketch::kNone && !paint) {
        view.drawProcs.ResetViewPen();
        view.drawProcs.DrawViewRect(kDrawFrame, &frame);
        return;
    }
    ObjectTransparency transparency{255, 1};
    if (!view.purpose.IsForOpaqueExporter()) GetObjectTransparency(object, &transparency);
    const int strength = int(std::lround(transparency.opacity * InkStrength(view)));
    const ImageRef shown = ShownImageOf(*contents, paint);
    const bool isByInks = view.purpose.Inks() != DrawnInks::None;
    const bool keepsInks = shown && shown->mode == kCmykMode &&
                           (isByInks || (HandsImagesOn(view) && !contents->mask && strength == 255)) &&
                           !LiesUnderSoftEdges(object);
    const bool isInWindow = paint && view.purpose.IsForWindow();
    const bool isPainted = isInWindow || (paint && paint->info.selectionKind == kSelectionFloating);
    const RgbImage painted = isPainted ? ReadPaintedPart(shown, frame) : RgbImage{};
    const PictureSource picture = isPainted ? SourceOf(painted) : SourceOf(shown, 0, keepsInks);
    const HeldImage mask = isInWindow ? contents->PaintedMask() : contents->mask;
    DrawPicture(InDrawnInks(Faded(Covered(picture, mask), strength)), frame, transparency.transferMode,
                !isInWindow);
}

void BuildImageDrawing(ViewProcs& procs) {
    procs.DrawImageInRect = DrawImageInRect;
}
