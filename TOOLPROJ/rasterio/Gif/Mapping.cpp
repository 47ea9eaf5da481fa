#include "TOOLPROJ/rasterio/Gif/Mapping.h"

#include <algorithm>
#include <limits>

namespace {
// In 512ths, for differences in red, green and blue. The weights go by the sum of the two colours' reds.
int32_t Distance(int32_t red, int32_t green, int32_t blue, int32_t redsForRed, int32_t redsForBlue) {
    return (1024 + redsForRed) * red * red + 2048 * green * green + (1534 - redsForBlue) * blue * blue;
}

// A share that would leave the range is dropped whole.
void AddError(Rgb& neighbour, const std::array<int32_t, 3>& error, double amount) {
    for (size_t i = 0; i < 3; ++i) {
        const int64_t sum = neighbour[i] + int64_t(error[i] * amount);
        if (sum >= 0 && sum <= 255) neighbour[i] = uint8_t(sum);
    }
}
} // namespace

// No entry can win whose least distance from the cube is above the greatest distance of another.
std::vector<uint8_t> FlatPalette::FindCandidates(Rgb color) const {
    constexpr int32_t kRounding = 64; // distances are compared as floats
    std::array<int32_t, kMostGifColors> least{};
    int32_t bound = std::numeric_limits<int32_t>::max();
    for (size_t entry = 0; entry < colors.size(); ++entry) {
        std::array<int32_t, 3> near, far;
        for (size_t i = 0; i < 3; ++i) {
            const int32_t low = color[i] & -kCubeSide, high = low + kCubeSide - 1, value = colors[entry][i];
            near[i] = value - std::clamp(value, low, high);
            far[i] = std::max(value - low, high - value);
        }
        const int32_t fewest = colors[entry][0] + (color[0] & -kCubeSide), most = fewest + kCubeSide - 1;
        least[entry] = Distance(near[0], near[1], near[2], fewest, most);
        bound = std::min(bound, Distance(far[0], far[1], far[2], most, fewest));
    }
    std::vector<uint8_t> entries;
    for (size_t entry = 0; entry < colors.size(); ++entry)
        if (least[entry] <= bound + kRounding) entries.push_back(uint8_t(entry));
    return entries;
}

uint8_t FlatPalette::FindNearestPaletteEntry(Rgb color) {
    std::vector<uint8_t>& entries = candidates[color];
    if (entries.empty()) entries = FindCandidates(color);
    float best = std::numeric_limits<float>::infinity();
    uint8_t nearest = 0;
    for (const uint8_t entry : entries) {
        const Rgb& other = colors[entry];
        const int32_t reds = color[0] + other[0];
        const float distance =
            float(Distance(color[0] - other[0], color[1] - other[1], color[2] - other[2], reds, reds));
        nearest = distance < best ? entry : nearest;
        best = std::min(best, distance);
    }
    return nearest;
}

void MapPixels(FlatPalette& palette, std::span<const Rgb> row, uint8_t* indices) {
    for (size_t x = 0; x < row.size(); ++x) indices[x] = palette.FindNearestPaletteEntry(row[x]);
}

// Together the neighbours get what there is: if each share were rounded down, ever more would be passed on,
// and white paper speckled.
void DiffuseErrors(FlatPalette& palette, std::span<Rgb> row, std::span<Rgb> below, float amount,
                   uint8_t* indices) {
    for (size_t x = 0; x < row.size(); ++x) {
        indices[x] = palette.FindNearestPaletteEntry(row[x]);
        const Rgb& shown = palette.colors[indices[x]];
        std::array<int32_t, 3> half, quarter, rest;
        for (size_t i = 0; i < 3; ++i) {
            const int32_t error = row[x][i] - shown[i];
            half[i] = error / 2;
            quarter[i] = error / 4;
            rest[i] = error - half[i] - quarter[i];
        }
        if (x + 1 < row.size()) AddError(row[x + 1], half, amount);
        if (below.empty()) continue;
        if (x > 0) AddError(below[x - 1], quarter, amount);
        AddError(below[x], rest, amount);
    }
}
