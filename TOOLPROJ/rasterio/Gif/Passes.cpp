#include "TOOLPROJ/rasterio/Gif/Passes.h"

#include <array>

Plane OptimizeIndices(const Plane& indices, size_t width) {
    Plane cleaned = indices;
    const size_t height = indices.size() / width;
    for (size_t y = 0; y < height; ++y) {
        for (size_t x = 1; x + 1 < width; ++x) {
            const uint8_t* const p = &indices[y * width + x];
            // Thin lines and letters go on in the row above or below.
            const auto goesOnIn = [&](const uint8_t* row) {
                return row[-1] == p[0] || row[0] == p[0] || row[1] == p[0];
            };
            if ((y >= 1 && goesOnIn(p - width)) || (y + 1 < height && goesOnIn(p + width))) continue;
            // The pixels above, below and on one side are alike, and this one doesn't go on far to the other.
            const auto isStep = [&](ptrdiff_t side) {
                return p[0] != p[-2 * side] && p[side] != p[0] && p[side] == p[width] &&
                       p[side] == *(p - width);
            };
            const bool isInner = y >= 1 && y + 1 < height;
            if (isInner && x + 2 < width && isStep(-1))
                cleaned[y * width + x] = p[-1];
            else if ((isInner && x >= 2 && isStep(1)) || p[-1] == p[1])
                cleaned[y * width + x] = p[1];
        }
    }
    return cleaned;
}

uint16_t TakeTransparencyFromMask(Plane& indices, const Plane& mask) {
    const auto first = std::ranges::find(mask, 0);
    if (first == mask.end()) return kNoTransparentIndex;
    std::array<bool, 256> isOpaque{};
    for (size_t i = 0; i < indices.size(); ++i) isOpaque[indices[i]] |= mask[i] != 0;
    uint8_t transparent = indices[size_t(first - mask.begin())];
    const auto unused = std::ranges::find(isOpaque, false);
    if (isOpaque[transparent] && unused != isOpaque.end()) transparent = uint8_t(unused - isOpaque.begin());
    for (size_t i = 0; i < indices.size(); ++i)
        if (mask[i] == 0) indices[i] = transparent;
    return transparent;
}

uint16_t ApplyTransparentColors(Plane& indices, const CPaletteColorList& colors) {
    const auto first = std::ranges::find_if(colors, &CPaletteColorValue::isTransparent);
    if (first == colors.end()) return kNoTransparentIndex;
    const uint8_t transparent = uint8_t(first - colors.begin());
    for (uint8_t& index : indices)
        if (index < colors.size() && colors[index].isTransparent) index = transparent;
    return transparent;
}

void ApplyVisibilityMask(Plane& indices, const Plane& mask, uint8_t transparentIndex) {
    constexpr uint8_t kMostTransparent = 100;
    for (size_t i = 0; i < indices.size(); ++i)
        if (mask[i] <= kMostTransparent) indices[i] = transparentIndex;
}

Plane InterlaceRows(const Plane& indices, size_t width) {
    constexpr struct { size_t firstRow, step; } kPasses[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    Plane interlaced;
    interlaced.reserve(indices.size());
    for (const auto [firstRow, step] : kPasses)
        for (size_t at = firstRow * width; at < indices.size(); at += step * width)
            interlaced.insert(interlaced.end(), indices.data() + at, indices.data() + at + width);
    return interlaced;
}
