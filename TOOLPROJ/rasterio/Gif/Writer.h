// The blocks of a GIF file, whose pixels are compressed already.
#pragma once

#include "Core/API/ImageDocs.h"
#include "TOOLPROJ/rasterio/Gif/Format.h"
#include "TOOLPROJ/rasterio/Gif/Palettes.h"

#include <optional>

struct GifControlBlock {
    uint8_t flags;
    uint16_t delay; // hundredths of a second
    uint8_t transparentIndex;
};

struct GifImageBlock {
    int32_t left, top, width, height;
    uint8_t flags;
    int32_t codeSize;
    std::vector<uint8_t> data;
    Palette localTable; // filled up with black to the size that the flags say
    std::optional<GifControlBlock> control;
};

struct GifScreen {
    int32_t width, height;
    uint8_t flags;
    Palette globalTable;
    std::optional<uint16_t> loopCount; // 0: for ever
    std::vector<GifImageBlock> images;
};

// For indices below a count of colours.
uint8_t TableFlagsFor(int32_t colorCount);
int32_t CodeSizeFor(int32_t colorCount);

// Without images, and without a table when none is given.
GifScreen InitGifScreen(int32_t width, int32_t height, const Palette* table, int32_t colorCount);
// Of the image's size, at the top left corner and without a table.
GifImageBlock InitGifImage(const ImageDoc& image, std::vector<uint8_t> codes, int32_t colorCount,
                           bool isInterlaced);
// The index may be kNoTransparentIndex.
GifControlBlock InitGifControlExtension(uint16_t delay, uint8_t disposal, uint16_t transparentIndex);

std::vector<uint8_t> WriteGifFile(const GifScreen& screen);
