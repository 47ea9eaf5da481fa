// What happens to the indices of a GIF before they are compressed.
#pragma once

#include "TOOLPROJ/rasterio/Settings/PaletteColor.h"

#include <span>

// A byte for each pixel, row by row.
using Plane = std::vector<uint8_t>;

constexpr uint16_t kNoTransparentIndex = 256;

// Lets specks of one or two pixels take a neighbour's index, which compresses better.
Plane OptimizeIndices(const Plane& indices, size_t width);

// These three give all transparent pixels one index; the first two answer it, or kNoTransparentIndex.
// Where the mask is 0, with an index that no other pixel has if there is one:
uint16_t TakeTransparencyFromMask(Plane& indices, const Plane& mask);
// The palette's transparent colours, with the index of the first:
uint16_t ApplyTransparentColors(Plane& indices, const CPaletteColorList& colors);
// Where the mask is more transparent than not:
void ApplyVisibilityMask(Plane& indices, const Plane& mask, uint8_t transparentIndex);

// In the order of the four passes.
Plane InterlaceRows(const Plane& indices, size_t width);

// The codes of an image's data, not yet cut into sub-blocks. The code size is 2 to 8.
std::vector<uint8_t> CompressLzw(std::span<const uint8_t> indices, int32_t codeSize);
