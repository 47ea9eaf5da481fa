#include "Platform/Host/Document/Images/Images.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Document/Views/ShownChannels.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace {

PSPixelMap MapOf(const PixelRect& bounds, ImageMode mode, int32_t rowBytes, int32_t colBytes,
                 int32_t planeBytes, uint8_t* pixels) {
    PSPixelMap map{};
    map.version = 1;
    map.bounds = bounds;
    map.imageMode = mode;
    map.rowBytes = rowBytes;
    map.colBytes = colBytes;
    map.planeBytes = planeBytes;
    map.baseAddr = pixels;
    return map;
}

// The mean of as many pixels as fall on one of the device.
class Sampler {
public:
    Sampler(const RgbImage& image, const Affine& toImage) : image(image), toImage(toImage) {
        const double step = std::max(std::hypot(toImage.hh, toImage.hv), std::hypot(toImage.vh, toImage.vv));
        samples = std::clamp(int(std::ceil(step - 0.01)), 1, 8); // the step is rarely exact
    }

    // The coverage, 0 outside of the image.
    uint8_t operator()(int x, int y, uint8_t* rgb) const {
        int sums[3] = {0, 0, 0}, covered = 0;
        for (int i = 0; i < samples; i++)
            for (int j = 0; j < samples; j++) {
                const PathPoint at = toImage({x + (j + 0.5) / samples, y + (i + 0.5) / samples});
                const int column = int(std::floor(at.x)) - image.left,
                          row = int(std::floor(at.y)) - image.top;
                if (column < 0 || row < 0 || column >= image.width || row >= image.height) continue;
                const size_t place = size_t(row) * size_t(image.width) + size_t(column);
                const int opacity = image.opacity.empty() ? 255 : image.opacity[place];
                for (int c = 0; c < 3; c++) sums[c] += image.pixels[place * 3 + size_t(c)] * opacity;
                covered += opacity;
            }
        if (covered == 0) return 0;
        for (int c = 0; c < 3; c++) rgb[c] = uint8_t((sums[c] + covered / 2) / covered);
        return uint8_t(covered / (samples * samples));
    }

private:
    const RgbImage& image;
    const Affine toImage;
    int samples;
};

// By the numbers of ObjectTransparencySuite.SetObjectBlendMode.
BlendRowsProc* BlenderOf(int16_t mode) {
    const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
    switch (mode) {
    case 2:
        return ops.BlendRowsMultiply;
    case 3:
        return ops.BlendRowsScreen;
    case 4:
        return ops.BlendRowsOverlay;
    case 5:
        return ops.BlendRowsSoftLight;
    case 6:
        return ops.BlendRowsHardLight;
    case 8:
        return ops.BlendRowsDarken;
    case 9:
        return ops.BlendRowsLighten;
    case 12:
        return ops.BlendRowsDifference;
    }
    return ops.BlendRowsNormal;
}

// Pixels of four bytes as device contexts have them: blue, green, red and one without meaning.
PSPixelMap DeviceMapOf(const PixelRect& bounds, uint8_t* pixels) {
    return MapOf(bounds, kRgbMode, (bounds.right - bounds.left) * 4, 4, -1, pixels + 2);
}

// Into as many such pixels as the image has.
Status BlendInto(uint8_t* pixels, const PSPixelMap* image, const uint8_t* colorTable, const PSPixelMap* mask,
                 int16_t mode) {
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left, rowBytes = width * 4;
    std::vector<uint8_t> paint(size_t(rowBytes) * size_t(height));
    const PSPixelMap plain = DeviceMapOf(image->bounds, paint.data());
    const Status status = ConvertPixelMap(image, &plain, colorTable);
    if (status != kNoError) return status;
    std::vector<uint8_t> cover(size_t(rowBytes), 255);
    for (int32_t y = 0; y < height; y++) {
        const uint8_t* opacity = mask ? mask->baseAddr + ptrdiff_t(y) * mask->rowBytes : nullptr;
        for (int32_t x = 0; mask && x < width; x++, opacity += mask->colBytes)
            std::fill_n(&cover[size_t(x) * 4], 4, *opacity);
        uint8_t* const row = pixels + ptrdiff_t(y) * rowBytes;
        BlenderOf(mode)(1, rowBytes, row, 0, cover.data(), 0, &paint[size_t(y) * size_t(rowBytes)], 0, row,
                        0);
    }
    return kNoError;
}

PSPixelMap RowsOf(PSPixelMap map, int32_t first, int32_t count) {
    map.bounds.top += first;
    map.bounds.bottom = map.bounds.top + count;
    map.baseAddr += ptrdiff_t(first) * map.rowBytes;
    return map;
}

int32_t DrawViewImage(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left,
                      const uint8_t* colorTable, const PSPixelMap* mask, int16_t mode) {
    const HDC context = hostGlobals->currentView->settings->context;
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left;
    if (!context || height < 1 || width < 1) return 0;

    // Strip by strip: fresh memory for all of a large image would cost more than drawing it.
    constexpr int32_t kStripPixels = 1 << 18;
    const int32_t stripHeight = std::clamp(kStripPixels / width, 1, height);
    BITMAPINFO info{};
    info.bmiHeader = {sizeof info.bmiHeader, width, -stripHeight, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    if (!bitmap) return 1;
    const HDC memory = CreateCompatibleDC(context);
    const HGDIOBJ former = SelectObject(memory, bitmap);
    uint8_t* const pixels = static_cast<uint8_t*>(bits); // blue, green, red, unused
    Status status = kNoError;
    for (int32_t y = 0; y < height && status == kNoError; y += stripHeight) {
        const int32_t rows = std::min(stripHeight, height - y);
        const PSPixelMap strip = RowsOf(*image, y, rows), cover = RowsOf(mask ? *mask : *image, y, rows);
        if (mask || mode > 1) {
            BitBlt(memory, 0, 0, width, rows, context, left, top + y, SRCCOPY);
            GdiFlush();
            status = BlendInto(pixels, &strip, colorTable, mask ? &cover : nullptr, mode);
        } else {
            const PSPixelMap opaque = DeviceMapOf(strip.bounds, pixels);
            status = ConvertPixelMap(&strip, &opaque, colorTable);
        }
        if (status == kNoError) BitBlt(context, left, top + y, width, rows, memory, 0, 0, SRCCOPY);
    }
    SelectObject(memory, former);
    DeleteDC(memory);
    DeleteObject(bitmap);
    return status == kNoError ? 0 : 1;
}

RgbImage FromPixelMap(const PSPixelMap& map, const uint8_t* colorTable, const PSPixelMap* mask) {
    RgbImage image;
    image.height = std::max(0, map.bounds.bottom - map.bounds.top);
    image.width = std::max(0, map.bounds.right - map.bounds.left);
    image.pixels.resize(size_t(image.width) * size_t(image.height) * 3);
    const PSPixelMap plain = MapOf(map.bounds, kRgbMode, image.width * 3, 3, 1, image.pixels.data());
    if (ConvertPixelMap(&map, &plain, colorTable) != kNoError) return {};
    if (mask) {
        image.opacity.resize(size_t(image.width) * size_t(image.height));
        for (int32_t y = 0; y < image.height; y++)
            for (int32_t x = 0; x < image.width; x++)
                image.opacity[size_t(y) * size_t(image.width) + size_t(x)] = static_cast<const uint8_t*>(
                    mask->baseAddr)[ptrdiff_t(y) * mask->rowBytes + ptrdiff_t(x) * mask->colBytes];
    }
    return image;
}

int32_t DrawViewImageInRect(const PSPixelMap* map, const FixedRect* rect, const uint8_t* colorTable,
                            const PSPixelMap* mask) {
    if (DrawnSketch() != Sketch::kNone) return 0;
    DrawRgbImage(FromPixelMap(*map, colorTable, mask), *rect);
    return 0;
}

Status DisplayPixels(const PSPixelMap* image, const PixelRect* part, int32_t row, int32_t column, void*) {
    PSPixelMap shown = *image;
    shown.bounds = Intersect(image->bounds, *part);
    if (IsEmpty(shown.bounds)) return kNoError;
    shown.baseAddr = image->baseAddr + ptrdiff_t(shown.bounds.top - image->bounds.top) * image->rowBytes +
                     ptrdiff_t(shown.bounds.left - image->bounds.left) * image->colBytes;
    return DrawViewImage(&shown, &shown.bounds, row, column, nullptr, nullptr, 1) ? kOutOfMemory : kNoError;
}

Status DrawImageInRect(ImageRef image, const FixedRect* rect) {
    if (RecordImage(image, *rect)) return kNoError;
    const RgbImage pixels = ReadImage(image);
    if (pixels.pixels.empty()) return kBadParameter;
    DrawRgbImage(pixels, *rect);
    return kNoError;
}

PixelRect AreaOf(const ImageDoc& image) {
    const PixelRect whole{0, 0, image.height, image.width};
    return IsEmpty(image.area) ? whole : Intersect(image.area, whole);
}

Affine PixelsToDevice(int32_t height, int32_t width, const FixedRect& frame) {
    const double top = ToPoints(frame.top), left = ToPoints(frame.left);
    const Affine toFrame{(ToPoints(frame.right) - left) / width,  0,    0,
                         (ToPoints(frame.bottom) - top) / height, left, top};
    return Compose(ToDevice(*hostGlobals->currentView->settings), toFrame);
}

PixelRect BoundsAfter(const Affine& affine, const PixelRect& rect, double most) {
    double box[4] = {INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const double y : {rect.top, rect.bottom})
        for (const double x : {rect.left, rect.right}) {
            const PathPoint point = affine({x, y});
            box[0] = std::min(box[0], point.y);
            box[1] = std::min(box[1], point.x);
            box[2] = std::max(box[2], point.y);
            box[3] = std::max(box[3], point.x);
        }
    return {int32_t(std::floor(std::clamp(box[0], -most, most))),
            int32_t(std::floor(std::clamp(box[1], -most, most))),
            int32_t(std::ceil(std::clamp(box[2], -most, most))),
            int32_t(std::ceil(std::clamp(box[3], -most, most)))};
}

// The pixels of the device that are drawn now.
std::optional<PixelRect> ClipBox() {
    if (const std::optional<PixelRect> page = ExportedArea()) return page;
    const HDC context = hostGlobals->currentView->settings->context;
    RECT clip;
    if (!context || GetClipBox(context, &clip) == ERROR_REGION) return {};
    return PixelRect{clip.top, clip.left, clip.bottom, clip.right};
}

// The device's pixel under the image's first one, if each of the image falls on one of the device.
std::optional<ShortPoint> PlaceOneToOne(const Affine& toDevice, const PixelRect& whole) {
    constexpr double kMostDrift = 0.2; // the scale of a view is rounded
    const PathPoint first = toDevice({0, 0}), last = toDevice({double(whole.right), double(whole.bottom)});
    if (toDevice.hv != 0 || toDevice.vh != 0 || std::abs(last.x - first.x - whole.right) > kMostDrift ||
        std::abs(last.y - first.y - whole.bottom) > kMostDrift ||
        std::max(std::abs(first.x), std::abs(first.y)) > INT16_MAX)
        return {};
    return ShortPoint{int16_t(std::ceil(first.y - 0.5)), int16_t(std::ceil(first.x - 0.5))};
}

void DrawOneToOne(const RgbImage& image, int32_t top, int32_t left, int16_t mode) {
    const PixelRect place{top, left, top + image.height, left + image.width};
    const PixelRect area = Intersect(place, ClipBox().value_or(place));
    if (IsEmpty(area)) return;
    const size_t first = size_t(area.top - top) * size_t(image.width) + size_t(area.left - left);
    const PixelRect bounds{0, 0, area.bottom - area.top, area.right - area.left};
    const auto map = [&](ImageMode imageMode, int32_t bytes, const std::vector<uint8_t>& pixels) {
        return MapOf(bounds, imageMode, image.width * bytes, bytes, 1,
                     const_cast<uint8_t*>(pixels.data()) + first * size_t(bytes));
    };
    const PSPixelMap colors = map(kRgbMode, 3, image.pixels);
    const bool isOpaque = image.opacity.empty();
    const PSPixelMap mask = isOpaque ? PSPixelMap{} : map(kGrayMode, 1, image.opacity);
    CurrentView().drawProcs.DrawViewImage(&colors, &bounds, area.top, area.left, nullptr,
                                          isOpaque ? nullptr : &mask, mode);
}

// Whoever takes images in their frames over gets no more pixels than there are.
bool DrawInFrame(const RgbImage& image, const Affine& toDevice, int16_t mode) {
    View& view = CurrentView();
    const auto draw = view.drawProcs.DrawViewImageInRect;
    const std::optional<Affine> toPage = Inverse(PageToView());
    if (draw == DrawViewImageInRect || !toPage || mode > 1 || !image.opacity.empty() || toDevice.hv != 0 ||
        toDevice.vh != 0 || toDevice.hh < 1 || toDevice.vv < 1)
        return false;
    const PathPoint last = toDevice({double(image.left + image.width), double(image.top + image.height)});
    if (std::max(last.x, last.y) > INT16_MAX) return false;
    const FixedRect part{image.top << 16, image.left << 16, (image.top + image.height) << 16,
                         (image.left + image.width) << 16};
    const FixedRect frame = MapRect(Compose(*toPage, toDevice), part);
    const PixelRect bounds{0, 0, image.height, image.width};
    const PSPixelMap map =
        MapOf(bounds, kRgbMode, image.width * 3, 3, 1, const_cast<uint8_t*>(image.pixels.data()));
    const auto hadMatrix = std::exchange(view.settings.hasMatrix, 0);
    draw(&map, &frame, nullptr, nullptr);
    view.settings.hasMatrix = hadMatrix;
    return true;
}

// The same for a picture that is turned. It comes upright, with pixels as large as its own, and clipped to
// its outline.
bool DrawTurnedInFrame(const RgbImage& image, const Affine& toDevice, int16_t mode) {
    View& view = CurrentView();
    const std::optional<Affine> toPage = Inverse(PageToView()), toImage = Inverse(toDevice);
    const double step = std::min(std::hypot(toDevice.hh, toDevice.hv), std::hypot(toDevice.vh, toDevice.vv));
    if (view.drawProcs.DrawViewImageInRect == DrawViewImageInRect || !toPage || !toImage || mode > 1 ||
        !image.opacity.empty() || step < 1)
        return false;

    const double left = image.left, top = image.top, right = left + image.width, bottom = top + image.height;
    std::vector<PathPoint> outline;
    PathPoint least{INFINITY, INFINITY}, most{-INFINITY, -INFINITY};
    for (const PathPoint& corner : {PathPoint{left, top}, {right, top}, {right, bottom}, {left, bottom}}) {
        const PathPoint at = toDevice(corner);
        least = {std::min(least.x, at.x), std::min(least.y, at.y)};
        most = {std::max(most.x, at.x), std::max(most.y, at.y)};
        outline.push_back((*toPage)(at));
    }
    if (std::min(least.x, least.y) < INT16_MIN || std::max(most.x, most.y) > INT16_MAX) return false;

    constexpr double kDrift = 0.01; // matrices aren't exact
    RgbImage upright;
    upright.left = int32_t(std::floor(least.x / step + kDrift));
    upright.top = int32_t(std::floor(least.y / step + kDrift));
    upright.width = int32_t(std::ceil(most.x / step - kDrift)) - upright.left;
    upright.height = int32_t(std::ceil(most.y / step - kDrift)) - upright.top;
    upright.pixels.reserve(size_t(upright.width) * size_t(upright.height) * 3);
    const auto nearest = [](double place, int32_t first, int32_t count) {
        return size_t(std::clamp(std::floor(place) - first, 0.0, count - 1.0));
    };
    for (int32_t y = 0; y < upright.height; y++)
        for (int32_t x = 0; x < upright.width; x++) {
            const PathPoint at =
                (*toImage)({(upright.left + x + 0.5) * step, (upright.top + y + 0.5) * step});
            const size_t row = nearest(at.y, image.top, image.height),
                         column = nearest(at.x, image.left, image.width);
            const uint8_t* const from = &image.pixels[(row * size_t(image.width) + column) * 3];
            upright.pixels.insert(upright.pixels.end(), from, from + 3);
        }

    ViewPath path;
    path.AddPolygon(outline);
    const auto hadMatrix = std::exchange(view.settings.hasMatrix, 0);
    view.drawProcs.BeginViewClip();
    LowerPath(kDrawClip, path);
    view.drawProcs.SetViewClip();
    const bool isDrawn = DrawInFrame(upright, {step, 0, 0, step, 0, 0}, mode);
    view.drawProcs.EndViewClip();
    view.settings.hasMatrix = hadMatrix;
    return isDrawn;
}

// Without the hidden colours, a bit each.
RgbImage ReadArea(ImageRef image, const PixelRect& area, uint32_t hidden = 0) {
    if (IsEmpty(area)) return {};
    const int32_t height = area.bottom - area.top, width = area.right - area.left;
    const size_t plane = size_t(height) * size_t(width);
    const int32_t planes =
        std::min<int32_t>(std::max(1, GetModeChannelCount(image->mode)), image->channelCount);
    std::vector<uint8_t> pixels(plane * size_t(planes));
    for (int32_t i = 0; i < planes; i++)
        if (const Channel* channel = FindChannel(image->channels[i].channel))
            channel->ReadBytes(area, pixels.data() + plane * size_t(i), width);
    std::vector<uint8_t> opacity;
    if (const Channel* mask = MaskChannelOf(image)) {
        opacity.resize(plane);
        mask->ReadBytes(area, opacity.data(), width);
        // The colours lie over white.
        for (int32_t i = 0; i < planes && HasMatte(image->mode); i++) {
            uint8_t* colors = pixels.data() + plane * size_t(i);
            hostGlobals->hostServices->imageOps->UnmatteRows(height, width, colors, width, opacity.data(),
                                                             width, colors, width);
        }
    }
    for (int32_t i = 0; i < planes; i++)
        if (hidden >> i & 1)
            std::fill_n(pixels.begin() + ptrdiff_t(plane) * i, plane, NothingOf(image->mode, i));
    const ImageMode mode = image->mode == kBitmapMode ? kGrayMode : image->mode;
    RgbImage result =
        FromPixelMap(MapOf(area, mode, width, 1, int32_t(plane), pixels.data()), image->palette, nullptr);
    if (!result.pixels.empty()) result.opacity = std::move(opacity);
    return result;
}

// Only what can be seen of it in this frame, so that a small change in a large picture is drawn quickly.
RgbImage ReadShownPart(ImageRef image, const FixedRect& frame) {
    if (!image || IsEmpty(AreaOf(*image))) return {};
    const PixelRect area = AreaOf(*image), whole{0, 0, area.bottom - area.top, area.right - area.left};
    const std::optional<Affine> toImage = Inverse(PixelsToDevice(whole.bottom, whole.right, frame));
    const std::optional<PixelRect> clip = ClipBox();
    const PixelRect part = toImage && clip ? Intersect(whole, BoundsAfter(*toImage, *clip, 1 << 30)) : whole;
    RgbImage shown = ReadArea(
        image, {area.top + part.top, area.left + part.left, area.top + part.bottom, area.left + part.right},
        HiddenColors(image));
    shown.top = part.top, shown.left = part.left;
    shown.wholeHeight = whole.bottom, shown.wholeWidth = whole.right;
    return shown;
}
} // namespace

RgbImage ReadImage(ImageRef image) {
    return image ? ReadArea(image, AreaOf(*image)) : RgbImage{};
}

void DrawRgbImage(const RgbImage& image, const FixedRect& frame, int16_t mode) {
    if (image.pixels.empty()) return;
    const PixelRect whole{0, 0, std::max(image.wholeHeight, image.height),
                          std::max(image.wholeWidth, image.width)};
    const Affine toDevice = PixelsToDevice(whole.bottom, whole.right, frame);
    if (const std::optional<ShortPoint> corner = PlaceOneToOne(toDevice, whole))
        return DrawOneToOne(image, corner->v + image.top, corner->h + image.left, mode);
    if (DrawInFrame(image, toDevice, mode) || DrawTurnedInFrame(image, toDevice, mode)) return;
    const std::optional<Affine> toImage = Inverse(toDevice);
    if (!toImage) return;
    PixelRect area = BoundsAfter(toDevice, whole, 1 << 15);
    area = Intersect(area, ClipBox().value_or(area));
    if (IsEmpty(area)) return;

    const int32_t height = area.bottom - area.top, width = area.right - area.left;
    std::vector<uint8_t> pixels(size_t(height) * size_t(width) * 3, 255),
        cover(size_t(height) * size_t(width));
    const Sampler sample(image, *toImage);
    bool isOpaque = true;
    for (int32_t y = 0; y < height && !IsUserCancel(); y++)
        for (int32_t x = 0; x < width; x++) {
            const size_t place = size_t(y) * size_t(width) + size_t(x);
            cover[place] = sample(area.left + x, area.top + y, &pixels[place * 3]);
            isOpaque = isOpaque && cover[place] == 255;
        }
    const PixelRect bounds{0, 0, height, width};
    const PSPixelMap map = MapOf(bounds, kRgbMode, width * 3, 3, 1, pixels.data());
    const PSPixelMap mask = MapOf(bounds, kGrayMode, width, 1, 1, cover.data());
    CurrentView().drawProcs.DrawViewImage(&map, &bounds, area.top, area.left, nullptr,
                                          isOpaque ? nullptr : &mask, mode);
}

PSPixelMap RgbImage::Map() {
    return MapOf({0, 0, height, width}, kRgbMode, width * 3, 3, 1, pixels.data());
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
    if (opacity.empty()) opacity.resize(pixels.size() / 3, 255);
    for (uint8_t& value : opacity) value = uint8_t((value * strength + 127) / 255);
}

ImageRef PaintImageOf(ObjectRef object) {
    const PaintContents* contents = PaintContentsOf(object);
    return contents ? contents->image : ImageRef{};
}

// The window makes do with the small copy of a linked picture, unless it is being painted on.
static ImageRef ShownImageOf(ObjectRef object, const PaintContents& contents) {
    if (FindPaintDocumentOf(object)) return contents.Painted();
    return CurrentView().record.drawsIntoWindow ? contents.image : WholeImageOf(contents);
}

void DrawPaintObject(ObjectRef object) {
    const PaintContents* contents = PaintContentsOf(object);
    if (!contents) return;
    FixedRect frame;
    GetObjectLocalBounds(object, &frame);
    if (DrawnSketch() != Sketch::kNone && !FindPaintDocumentOf(object)) {
        CurrentView().drawProcs.ResetViewPen();
        CurrentView().drawProcs.DrawViewRect(kDrawFrame, &frame);
        return;
    }
    const ImageRef shown = ShownImageOf(object, *contents);
    RgbImage image = ReadShownPart(shown, frame);
    ShowChannelsThatAreOn(shown, image);
    for (ViewAddition* const addition : ViewAdditions()) addition->AddToImage(shown, image);
    if (const RgbImage mask = ReadImage(contents->mask); !mask.pixels.empty()) {
        image.opacity.resize(image.pixels.size() / 3, 255);
        for (int32_t y = 0; y < image.height; y++)
            for (int32_t x = 0; x < image.width; x++) {
                const int64_t row = int64_t(image.top + y) * mask.height / image.wholeHeight,
                              column = int64_t(image.left + x) * mask.width / image.wholeWidth;
                uint8_t& opacity = image.opacity[size_t(y) * size_t(image.width) + size_t(x)];
                opacity = uint8_t((opacity * mask.pixels[size_t(row * mask.width + column) * 3] + 127) / 255);
            }
    }
    ObjectTransparency transparency;
    GetObjectTransparency(object, &transparency);
    image.Fade(int(std::lround(transparency.opacity * CurrentView().inkStrength)));
    DrawRgbImage(image, frame, transparency.transferMode);
}

void BuildPixelImages(ViewDrawProcs& procs) {
    procs.DrawViewImage = DrawViewImage;
    procs.DrawViewImageInRect = DrawViewImageInRect;
    procs.DisplayPixels = DisplayPixels;
}

void BuildImageDrawing(ViewProcs& procs) {
    procs.DrawImageInRect = DrawImageInRect;
}
