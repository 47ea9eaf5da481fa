// Images as a view's device takes them.
#include "Core/API/PixelOps.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/PictureSource.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>
#include <iterator>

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

// The colours of a surface's pixels: blue, green, red and the opacity.
PSPixelMap ColorsOf(const PixelRect& bounds, Surface& pixels) {
    return MapOf(bounds, kRgbMode, pixels.Width() * 4, 4, -1, reinterpret_cast<uint8_t*>(pixels.Row(0)) + 2);
}

constexpr int32_t kLightest = 2 * 255;

int32_t LightnessOf(uint32_t color) {
    const auto [least, greatest] = std::minmax({color & 0xff, color >> 8 & 0xff, color >> 16 & 0xff});
    return int32_t(least + greatest);
}

// With its own hue and saturation.
uint32_t WithLightness(uint32_t color, int32_t lightness) {
    const auto reach = [](int32_t lightness) { return std::min(lightness, kLightest - lightness); };
    const int32_t before = LightnessOf(color);
    uint32_t changed = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int32_t beside = 2 * int32_t(color >> shift & 0xff) - before;
        const int32_t part = lightness + beside * reach(lightness) / std::max(reach(before), 1);
        changed |= uint32_t(part / 2) << shift;
    }
    return changed;
}

std::vector<uint32_t> Blended(const std::vector<uint32_t>& colors, const uint32_t* paint, int16_t mode) {
    constexpr int16_t kColor = 15, kLuminosity = 16;
    std::vector<uint32_t> blended(colors.size());
    if (mode == kColor || mode == kLuminosity) {
        for (size_t x = 0; x < colors.size(); x++)
            blended[x] = mode == kColor ? WithLightness(paint[x], LightnessOf(colors[x]))
                                        : WithLightness(colors[x], LightnessOf(paint[x]));
    } else {
        const std::vector<uint8_t> whole(colors.size() * 4, 255);
        BlenderOf(mode)(1, int32_t(whole.size()), reinterpret_cast<const uint8_t*>(colors.data()), 0,
                        whole.data(), 0, reinterpret_cast<const uint8_t*>(paint), 0,
                        reinterpret_cast<uint8_t*>(blended.data()), 0);
    }
    for (uint32_t& pixel : blended) pixel |= 0xff000000;
    return blended;
}

uint32_t OnWhite(uint32_t pixel) {
    return pixel + (255 - (pixel >> 24)) * 0x01010101;
}

// The clearest pixel that looks so on white, but no clearer than the one below it.
uint32_t ClearestOnWhite(uint32_t pixel, uint32_t below) {
    const uint32_t white = std::min({pixel & 0xff, pixel >> 8 & 0xff, pixel >> 16 & 0xff});
    return pixel - std::min(white, 255 - (below >> 24)) * 0x01010101;
}

// What a mode makes of the paint: as far as there are colours below, or as on white.
void BlendPaint(const uint32_t* below, uint32_t* paint, int32_t width, int16_t mode) {
    const bool isOnNothing = CurrentView().purpose.IsOnNothing();
    std::vector<uint32_t> colors;
    std::transform(below, below + width, std::back_inserter(colors), isOnNothing ? OnWhite : ColorWithin);
    const std::vector<uint32_t> blended = Blended(colors, paint, mode);
    for (int32_t x = 0; x < width; x++)
        paint[x] = isOnNothing ? ClearestOnWhite(blended[size_t(x)], below[x])
                               : MixPixels(paint[x], blended[size_t(x)], below[x] >> 24);
}

// Into as many pixels as the image has.
Status BlendInto(Surface& pixels, const PSPixelMap* image, const uint8_t* colorTable, const PSPixelMap* mask,
                 int16_t mode) {
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left;
    Surface paint(width, height);
    const PSPixelMap plain = ColorsOf(image->bounds, paint);
    const Status status = ConvertPixelMap(image, &plain, colorTable);
    if (status != kNoError) return status;
    std::vector<uint8_t> cover(size_t(width), 255);
    for (int32_t y = 0; y < height; y++) {
        const uint8_t* opacity = mask ? mask->baseAddr + ptrdiff_t(y) * mask->rowBytes : nullptr;
        for (int32_t x = 0; mask && x < width; x++, opacity += mask->colBytes) cover[size_t(x)] = *opacity;
        if (mode > 1) BlendPaint(pixels.Row(y), paint.Row(y), width, mode);
        for (int32_t x = 0; x < width; x++) {
            uint32_t& pixel = pixels.Row(y)[x];
            pixel = MixPixels(pixel, paint.Row(y)[x], cover[size_t(x)]);
        }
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
    const auto pixels = std::make_shared<Surface>(width, stripHeight);
    const HDC memory = NewSurfaceDC(pixels);
    Status status = kNoError;
    for (int32_t y = 0; y < height && status == kNoError; y += stripHeight) {
        const int32_t rows = std::min(stripHeight, height - y);
        const PSPixelMap strip = RowsOf(*image, y, rows), cover = RowsOf(mask ? *mask : *image, y, rows);
        if (mask || mode > 1) {
            BitBlt(memory, 0, 0, width, rows, context, left, top + y, SRCCOPY);
            status = BlendInto(*pixels, &strip, colorTable, mask ? &cover : nullptr, mode);
        } else {
            const PSPixelMap opaque = ColorsOf(strip.bounds, *pixels);
            status = ConvertPixelMap(&strip, &opaque, colorTable);
        }
        if (status == kNoError) BitBlt(context, left, top + y, width, rows, memory, 0, 0, SRCCOPY);
    }
    DeleteDC(memory);
    return status == kNoError ? 0 : 1;
}

// Inks stay inks on their way to an exporter.
RgbImage FromPixelMap(const PSPixelMap& map, const uint8_t* colorTable, const PSPixelMap* mask) {
    RgbImage image;
    image.height = std::max(0, map.bounds.bottom - map.bounds.top);
    image.width = std::max(0, map.bounds.right - map.bounds.left);
    if (map.imageMode == kCmykMode && !mask && HandsImagesOn(CurrentView())) image.samples = 4;
    image.pixels.resize(size_t(image.width) * size_t(image.height) * size_t(image.samples));
    const PSPixelMap plain = image.Map();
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
    DrawRgbImage(InDrawnInks(FromPixelMap(*map, colorTable, mask)), *rect);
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

} // namespace

void BuildPixelImages(ViewDrawProcs& procs) {
    procs.DrawViewImage = DrawViewImage;
    procs.DrawViewImageInRect = DrawViewImageInRect;
    procs.DisplayPixels = DisplayPixels;
}
