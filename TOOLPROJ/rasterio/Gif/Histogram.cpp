#include "TOOLPROJ/rasterio/Gif/Histogram.h"

#include <algorithm>
#include <map>

// The colour at the end of a way through the tree, which takes three bits for each level.
static Rgb ColorAt(size_t way) {
    Rgb color{};
    for (int level = 0; way; ++level, way >>= 3)
        for (size_t i = 0; i < 3; ++i) color[i] |= uint8_t((way >> (2 - i) & 1) << level);
    return color;
}

static size_t WayTo(Rgb color) {
    size_t way = 0;
    for (int level = 7; level >= 0; --level)
        for (const uint8_t part : color) way = way << 1 | (part >> level & 1);
    return way;
}

std::vector<ColorLeaf> ColorHistogram::CollectTreeLeaves() const {
    constexpr size_t kColorsInCube = std::tuple_size_v<Cube>;
    std::array<Rgb, kColorsInCube> offsets;
    for (size_t way = 0; way < kColorsInCube; ++way) offsets[way] = ColorAt(way);

    size_t count = 0;
    std::map<size_t, const Cube*> byWay;
    for (const auto& [corner, cube] : cubes.Entries()) {
        count += kColorsInCube - size_t(std::ranges::count(*cube, 0u));
        byWay[WayTo(corner)] = cube.get();
    }
    std::vector<ColorLeaf> leaves;
    leaves.reserve(count);
    for (const auto& [way, cube] : byWay) {
        const Rgb corner = ColorAt(way);
        for (const Rgb offset : offsets) {
            const Rgb color{uint8_t(corner[0] + offset[0]), uint8_t(corner[1] + offset[1]),
                            uint8_t(corner[2] + offset[2])};
            if (const uint32_t pixels = (*cube)[PlaceInCube(offset)]) leaves.push_back({pixels, color});
        }
    }
    return leaves;
}
