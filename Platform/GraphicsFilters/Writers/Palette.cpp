#include "Platform/GraphicsFilters/Writers/Palette.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <span>

namespace filters::writing {
namespace {
using Rgb = std::array<uint8_t, 3>;
constexpr size_t kMostColours = 256, kCells = 1 << 15;

// Colours that differ in their last three bits alone count as one.
size_t CellOf(const Rgb& colour) {
    return size_t(colour[0] >> 3 << 10 | colour[1] >> 3 << 5 | colour[2] >> 3);
}

struct Cell {
    std::array<uint64_t, 3> sums{};
    uint64_t count = 0;

    Rgb Mean() const {
        return {uint8_t(sums[0] / count), uint8_t(sums[1] / count), uint8_t(sums[2] / count)};
    }
};

struct Group {
    std::span<Cell> cells;
    size_t widest = 0; // the light in which its colours differ most
    double weight = 0; // of what a palette with one colour for it would lose

    explicit Group(std::span<Cell> given) : cells(given) {
        int most = 0;
        for (size_t light = 0; light < 3; ++light) {
            const auto levelOf = [light](const Cell& cell) { return int(cell.Mean()[light]); };
            const auto [low, high] = std::ranges::minmax(cells, {}, levelOf);
            if (const int spread = levelOf(high) - levelOf(low); spread > most) {
                most = spread;
                widest = light;
            }
        }
        const auto count = std::accumulate(cells.begin(), cells.end(), 0.0, [](double sum, const Cell& cell) {
            return sum + double(cell.count);
        });
        weight = most * std::sqrt(count);
    }

    Rgb Mean() const {
        Cell all;
        for (const Cell& cell : cells) {
            all.count += cell.count;
            for (size_t light = 0; light < 3; ++light) all.sums[light] += cell.sums[light];
        }
        return all.Mean();
    }
};

// The group that loses most is halved, until there are enough of them.
std::vector<Rgb> ChoosePalette(const Picture& picture) {
    std::vector<Cell> cells(kCells);
    for (size_t i = 0; i < picture.pixels.size(); i += 3) {
        const Rgb colour{picture.pixels[i], picture.pixels[i + 1], picture.pixels[i + 2]};
        Cell& cell = cells[CellOf(colour)];
        ++cell.count;
        for (size_t light = 0; light < 3; ++light) cell.sums[light] += colour[light];
    }
    std::erase_if(cells, [](const Cell& cell) { return cell.count == 0; });
    std::vector<Group> groups{Group(cells)};
    while (groups.size() < kMostColours) {
        Group& worst = *std::ranges::max_element(groups, {}, &Group::weight);
        if (worst.weight == 0) break;
        const std::span<Cell> all = worst.cells;
        std::ranges::sort(all, {}, [light = worst.widest](const Cell& cell) { return cell.Mean()[light]; });
        worst = Group(all.first(all.size() / 2));
        groups.emplace_back(all.subspan(all.size() / 2));
    }
    std::vector<Rgb> palette;
    for (const Group& group : groups) palette.push_back(group.Mean());
    return palette;
}

uint8_t NearestIndex(const std::vector<Rgb>& palette, const Rgb& colour) {
    const auto distance = [&](const Rgb& other) {
        int sum = 0;
        for (size_t light = 0; light < 3; ++light)
            sum += (colour[light] - other[light]) * (colour[light] - other[light]);
        return sum;
    };
    return uint8_t(std::ranges::min_element(palette, {}, distance) - palette.begin());
}
} // namespace

// What a pixel lacks is made up for by those to its right and below.
IndexedPicture ToIndexed(const Picture& picture) {
    IndexedPicture indexed{ChoosePalette(picture), {}};
    std::vector<int16_t> known(kCells, -1);
    const auto width = size_t(picture.width);
    std::vector<std::array<int, 3>> here(width + 2), below(width + 2); // sixteenths, from the pixel before
    const uint8_t* given = picture.pixels.data();
    indexed.indices.reserve(width * size_t(picture.height));
    for (int32_t y = 0; y < picture.height; ++y, here.swap(below)) {
        std::ranges::fill(below, std::array<int, 3>{});
        for (size_t x = 0; x < width; ++x, given += 3) {
            Rgb wanted;
            for (size_t light = 0; light < 3; ++light)
                wanted[light] = uint8_t(std::clamp(given[light] + here[x + 1][light] / 16, 0, 255));
            int16_t& index = known[CellOf(wanted)];
            if (index < 0) index = NearestIndex(indexed.palette, wanted);
            indexed.indices += char(index);
            for (size_t light = 0; light < 3; ++light) {
                const int lacks = wanted[light] - indexed.palette[size_t(index)][light];
                here[x + 2][light] += 7 * lacks;
                below[x][light] += 3 * lacks;
                below[x + 1][light] += 5 * lacks;
                below[x + 2][light] += lacks;
            }
        }
    }
    return indexed;
}

} // namespace filters::writing
