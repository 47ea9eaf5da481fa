// The four ways to choose a GIF's colours.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/rasterio/Gif/Histogram.h"

using Palette = std::vector<Rgb>;
constexpr int32_t kMostGifColors = 256;

// `kind` is one of kPalette...; an unknown one gives the web palette. An exact palette of too many colours
// becomes adaptive, in `kind` too. Of more than maxColors entries the most used are kept. The leaves change
// their order.
Status BuildPalette(std::vector<ColorLeaf>& leaves, int32_t& kind, int32_t maxColors, Palette& palette);
