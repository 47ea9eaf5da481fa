#include "Platform/Imaging/Picture.h"

void CheckSize(int64_t width, int64_t height) {
    constexpr int64_t kLargest = 65535;
    if (width < 1 || height < 1 || width > kLargest || height > kLargest) throw ImagingError{kImagingDamaged};
}

PictureInMemory::PictureInMemory(int32_t width, int32_t height, int bits) {
    CheckSize(width, height);
    header.biWidth = width;
    header.biHeight = height;
    header.biBitCount = WORD(bits);
    header.biClrUsed = bits <= 8 ? 1u << bits : 0;
    rowBytes = (size_t(width) * size_t(bits) + 7) / 8;
    rows.resize(rowBytes * size_t(height));
    if (bits == 1) colors[0] = {255, 255, 255, 0}; // a set bit is black, unless the reader says otherwise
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
