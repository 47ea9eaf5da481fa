#include "Platform/Imaging/Picture.h"

#include <cmath>
#include <cstring>

void CheckSize(int64_t width, int64_t height) {
    constexpr int64_t kLargest = 65535, kMostPixels = 1 << 30;
    if (width < 1 || height < 1) throw ImagingError{kImagingDamaged};
    if (width > kLargest || height > kLargest || width * height > kMostPixels)
        throw ImagingError{kImagingTooLarge};
}

void PictureSource::SetSize(int64_t width, int64_t height) {
    CheckSize(width, height);
    header.biWidth = LONG(width);
    header.biHeight = LONG(height);
}

void PictureSource::SetGreys(int bits, bool whiteIsFirst) {
    header.biBitCount = WORD(bits);
    header.biClrUsed = 1u << bits;
    const int last = (1 << bits) - 1;
    for (int i = 0; i <= last; ++i) std::memset(&colors[whiteIsFirst ? last - i : i], i * 255 / last, 3);
}

double PixelsPerInch(LONG perMeter) {
    const double whole = std::round(perMeter * 0.0254);
    return std::abs(whole / 0.0254 - perMeter) < 1 ? whole : std::round(perMeter * 2.54) / 100;
}

bool PictureOut::IsGrey() const {
    if (header.biBitCount != 8) return false;
    for (int i = 0; i < 256; ++i)
        if (colors[i].rgbRed != i || colors[i].rgbGreen != i || colors[i].rgbBlue != i) return false;
    return true;
}

bool PictureOut::IsBlackAndWhite() const {
    const auto isAll = [](const RGBQUAD& color, int value) {
        return color.rgbRed == value && color.rgbGreen == value && color.rgbBlue == value;
    };
    const int first = WhiteIsFirst() ? 255 : 0;
    return header.biBitCount == 1 && isAll(colors[0], first) && isAll(colors[1], 255 - first);
}

void PictureOut::Take(std::vector<uint8_t>& row, int32_t number, uint8_t* opacity) const {
    if (const int32_t status = giveRow(context, row.data(), number, opacity)) throw ImagingError{status};
}
