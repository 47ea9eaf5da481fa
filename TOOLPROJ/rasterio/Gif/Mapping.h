// From colours to the indices of a palette, with or without dithering.
#pragma once

#include "TOOLPROJ/rasterio/Gif/Palettes.h"

#include <span>

class FlatPalette {
public:
    // Of 1 to 256 entries.
    explicit FlatPalette(Palette colors) : colors(std::move(colors)) {}

    // By a distance that weighs green most, and red the more the redder the two colours are. Of equally near
    // entries the first.
    uint8_t FindNearestPaletteEntry(Rgb color);

    const Palette colors;

private:
    std::vector<uint8_t> FindCandidates(Rgb color) const;

    // For each cube of colour space that was met, the entries that can be the nearest to a colour in it.
    CubeTable<std::vector<uint8_t>> candidates;
};

void MapPixels(FlatPalette& palette, std::span<const Rgb> row, uint8_t* indices);

// Maps a row and spreads what each pixel is off, times the amount: a half to the right, a quarter each to the
// lower left and below. The row below is empty after the last one.
void DiffuseErrors(FlatPalette& palette, std::span<Rgb> row, std::span<Rgb> below, float amount,
                   uint8_t* indices);
