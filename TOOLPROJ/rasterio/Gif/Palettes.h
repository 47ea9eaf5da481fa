// The four ways to choose a GIF's colours.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/rasterio/Gif/Histogram.h"

using Palette = std::vector<Rgb>;
constexpr int32_t kMostGifColors = 256;

// `kind` is one of kPalette...; an unknown one gives the web palette. An exact palette of more than
// maxColors becomes adaptive, in `kind` too; of the fixed ones the most used entries are kept. The leaves
// change their order.
Status BuildPalette(std::vector<ColorLeaf>& leaves, int32_t& kind, int32_t maxColors, Palette& palette);
