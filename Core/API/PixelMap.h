// What images, filters and paint tools share: image modes, pixel rectangles and pixel maps.
#pragma once

#include "Core/API/Types.h"

// How an image's channels make colours. The numbers are those of image files.
using ImageMode = int16_t;
constexpr ImageMode kBitmapMode = 0; // one bit a pixel, set = black
constexpr ImageMode kGrayMode = 1;
constexpr ImageMode kIndexedMode = 2; // one channel of palette entries
constexpr ImageMode kRgbMode = 3;
constexpr ImageMode kCmykMode = 4; // 255 means no ink
constexpr ImageMode kHslMode = 5;
constexpr ImageMode kHsbMode = 6;
constexpr ImageMode kMultichannelMode = 7;
constexpr ImageMode kDuotoneMode = 8;
constexpr ImageMode kLabMode = 9; // lightness, then a and b with 128 for neutral
// Pixel maps alone have these; two bytes a sample.
constexpr ImageMode kGray16Mode = 10;
constexpr ImageMode kRgb48Mode = 11;

// In pixels; bottom and right lie just outside.
struct PixelRect {
    int32_t top, left, bottom, right;
};

// Pixels in memory, for drawing and conversion. Each step is in bytes and may be negative.
struct PSPixelMap {
    int32_t version; // 1
    PixelRect bounds;
    int32_t imageMode;
    int32_t rowBytes;   // from row to row
    int32_t colBytes;   // from pixel to pixel
    int32_t planeBytes; // from one plane of a pixel to the next
    uint8_t* baseAddr;
};
