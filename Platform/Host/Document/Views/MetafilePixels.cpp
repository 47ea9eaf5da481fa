#include "Platform/Host/Document/Views/MetafilePixels.h"

#include "Platform/Windows/Gdi.h"

#include <cstdlib>
#include <functional>

namespace {
RgbImage Painted(int width, int height, const std::function<void(HDC)>& paint) {
    RgbImage image;
    BITMAPINFO info{{sizeof(BITMAPINFOHEADER), width, -height, 1, 24, BI_RGB, 0, 0, 0, 0, 0}, {}};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection({}, &info, DIB_RGB_COLORS, &bits, {}, 0);
    if (!bitmap) return image;
    const HDC pixels = CreateCompatibleDC({});
    const HGDIOBJ before = SelectObject(pixels, bitmap);
    paint(pixels);
    image.width = image.wholeWidth = width;
    image.height = image.wholeHeight = height;
    const size_t rowBytes = (size_t(width) * 3 + 3) / 4 * 4;
    for (int y = 0; y < height; ++y) {
        const uint8_t* blue = static_cast<const uint8_t*>(bits) + size_t(y) * rowBytes;
        for (int x = 0; x < width; ++x, blue += 3)
            image.pixels.insert(image.pixels.end(), {blue[2], blue[1], blue[0]});
    }
    SelectObject(pixels, before);
    DeleteDC(pixels);
    DeleteObject(bitmap);
    return image;
}
} // namespace

RgbImage PixelsOf(const gdi::PictureCall& call, bool isMirrored, bool isUpsideDown) {
    const int width = std::abs(call.sizeFrom.cx), height = std::abs(call.sizeFrom.cy);
    if (width == 0 || height == 0 || width > call.whole.cx || height > call.whole.cy) return {};
    return Painted(width, height, [&](HDC pixels) {
        StretchDIBits(pixels, isMirrored ? width : 0, isUpsideDown ? height : 0, isMirrored ? -width : width,
                      isUpsideDown ? -height : height, call.from.x, call.from.y, call.sizeFrom.cx,
                      call.sizeFrom.cy, call.bits, call.info, call.colorUse, SRCCOPY);
    });
}

COLORREF ShadeOfBrush(HDC dc) {
    constexpr int kSide = 8; // a hatch's, and that of nearly all patterns
    const RgbImage image = Painted(kSide, kSide, [&](HDC pixels) {
        SelectObject(pixels, GetCurrentObject(dc, OBJ_BRUSH));
        PatBlt(pixels, 0, 0, kSide, kSide, PATCOPY);
    });
    int sums[3] = {};
    for (size_t i = 0; i < image.pixels.size(); ++i) sums[i % 3] += image.pixels[i];
    for (int& sum : sums) sum /= kSide * kSide;
    return RGB(sums[0], sums[1], sums[2]);
}

void LeaveOut(RgbImage& image, uint8_t level) {
    for (size_t i = 0; i < image.pixels.size(); i += 3) {
        const uint8_t* const pixel = &image.pixels[i];
        const bool isOut = pixel[0] == level && pixel[1] == level && pixel[2] == level;
        image.opacity.push_back(isOut ? 0 : 255);
    }
}
