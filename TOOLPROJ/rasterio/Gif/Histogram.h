// How many pixels an image has of each colour.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

using Rgb = std::array<uint8_t, 3>;

// Colour space is cut into cubes of 8 x 8 x 8 colours; only those that an image reaches take memory.
constexpr int32_t kCubeSide = 8;
constexpr size_t kCubeCount = size_t(32) * 32 * 32;
inline size_t CubeOf(Rgb color) {
    return size_t(color[0] >> 3 << 10 | color[1] >> 3 << 5 | color[2] >> 3);
}

struct ColorLeaf {
    uint32_t pixelCount;
    Rgb color;
};

// An eight-way tree over the bits of red, green and blue, kept as two levels of tables.
class ColorHistogram {
public:
    void AddColorToTree(Rgb color) {
        std::unique_ptr<Cube>& cube = cubes[CubeOf(color)];
        if (!cube) cube = std::make_unique<Cube>();
        ++(*cube)[PlaceInCube(color)];
    }

    // The colours in the tree's order: by their highest bits, red before green before blue, then the next.
    std::vector<ColorLeaf> CollectTreeLeaves() const;

private:
    using Cube = std::array<uint32_t, size_t(kCubeSide) * kCubeSide * kCubeSide>;
    static size_t PlaceInCube(Rgb color) {
        return size_t((color[0] & 7) << 6 | (color[1] & 7) << 3 | (color[2] & 7));
    }

    std::vector<std::unique_ptr<Cube>> cubes{kCubeCount};
};
