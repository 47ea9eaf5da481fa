// How many pixels an image has of each colour.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

using Rgb = std::array<uint8_t, 3>;

// Colour space is cut into cubes of 8 x 8 x 8 colours; only those that an image reaches take memory.
constexpr int32_t kCubeSide = 8;
template <class T> class CubeTable {
public:
    struct Entry {
        Rgb corner;
        T value;
    };

    // That of the cube which holds the colour.
    T& operator[](Rgb color) {
        uint16_t& number = numbers[size_t(color[0] >> 3 << 10 | color[1] >> 3 << 5 | color[2] >> 3)];
        if (!number) {
            for (uint8_t& part : color) part -= part % kCubeSide;
            entries.push_back({color, {}});
            number = uint16_t(entries.size());
        }
        return entries[number - 1].value;
    }
    const std::vector<Entry>& Entries() const { return entries; } // in the order in which they were met

private:
    static constexpr size_t kCubeCount = size_t(32) * 32 * 32;
    std::vector<uint16_t> numbers = std::vector<uint16_t>(kCubeCount); // of the entries, from 1
    std::vector<Entry> entries;
};

struct ColorLeaf {
    uint32_t pixelCount;
    Rgb color;
};

// An eight-way tree over the bits of red, green and blue, kept as two levels of tables.
class ColorHistogram {
public:
    void AddColorToTree(Rgb color) {
        std::unique_ptr<Cube>& cube = cubes[color];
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

    CubeTable<std::unique_ptr<Cube>> cubes;
};
