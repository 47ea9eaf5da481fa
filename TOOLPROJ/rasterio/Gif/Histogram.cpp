#include "TOOLPROJ/rasterio/Gif/Histogram.h"

#include <algorithm>

// The colour at the end of a way through the tree, which takes three bits for each level.
static Rgb ColorAt(size_t way) {
    Rgb color{};
    for (int level = 0; way; ++level, way >>= 3)
        for (size_t i = 0; i < 3; ++i) color[i] |= uint8_t((way >> (2 - i) & 1) << level);
    return color;
}

std::vector<ColorLeaf> ColorHistogram::CollectTreeLeaves() const {
    constexpr size_t kColorsInCube = std::tuple_size_v<Cube>;
    std::array<Rgb, kColorsInCube> offsets;
    for (size_t way = 0; way < kColorsInCube; ++way) offsets[way] = ColorAt(way);

    size_t count = 0;
    for (const auto& cube : cubes)
        if (cube) count += kColorsInCube - size_t(std::ranges::count(*cube, 0u));
    std::vector<ColorLeaf> leaves;
    leaves.reserve(count);
    for (size_t way = 0; way < kCubeCount; ++way) {
        const Rgb corner = ColorAt(way * kColorsInCube);
        const Cube* cube = cubes[CubeOf(corner)].get();
        if (!cube) continue;
        for (const Rgb offset : offsets) {
            const Rgb color{uint8_t(corner[0] + offset[0]), uint8_t(corner[1] + offset[1]),
                            uint8_t(corner[2] + offset[2])};
            if (const uint32_t pixels = (*cube)[PlaceInCube(offset)]) leaves.push_back({pixels, color});
        }
    }
    return leaves;
}
