#include "TOOLPROJ/rasterio/Gif/Palettes.h"

#include "Core/API/ImageIOSuite.h"
#include "TOOLPROJ/rasterio/Gif/Mapping.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

#include <algorithm>
#include <numeric>
#include <span>

namespace {
constexpr size_t kRed = 0, kGreen = 1, kBlue = 2;

struct Extent {
    int32_t minimum = 255, maximum = 0;

    void Add(int32_t value) {
        minimum = std::min(minimum, value);
        maximum = std::max(maximum, value);
    }
    // The least whole number that isn't below the middle.
    int32_t Middle() const { return (minimum + maximum + 1) / 2; }
};

// A quicksort that parts by value. The order in which it leaves equal ones decides on which side of a cut
// they fall, so another sort would give other palettes.
void SortBoxLeaves(std::span<ColorLeaf> leaves, size_t axis, int32_t pivot) {
    if (leaves.size() == 2) {
        if (leaves[0].color[axis] > leaves[1].color[axis]) std::swap(leaves[0], leaves[1]);
        return;
    }
    Extent low, high;
    size_t begin = 0, end = leaves.size(); // what isn't parted yet
    while (true) {
        for (; begin < end && leaves[begin].color[axis] < pivot; ++begin) low.Add(leaves[begin].color[axis]);
        for (; begin < end && leaves[end - 1].color[axis] >= pivot; --end)
            high.Add(leaves[end - 1].color[axis]);
        if (begin == end) break;
        std::swap(leaves[begin], leaves[end - 1]);
    }
    if (low.minimum < low.maximum) SortBoxLeaves(leaves.first(begin), axis, low.Middle());
    if (high.minimum < high.maximum) SortBoxLeaves(leaves.subspan(begin), axis, high.Middle());
}

struct MedianCutBox {
    std::span<ColorLeaf> leaves;
    std::array<int32_t, 3> ranges;
    uint64_t pixelTotal;
};

MedianCutBox ComputeBoxBounds(std::span<ColorLeaf> leaves) {
    std::array<Extent, 3> extents;
    MedianCutBox box{leaves, {}, 0};
    for (const ColorLeaf& leaf : leaves) {
        for (size_t i = 0; i < 3; ++i) extents[i].Add(leaf.color[i]);
        box.pixelTotal += leaf.pixelCount;
    }
    for (size_t i = 0; i < 3; ++i) box.ranges[i] = extents[i].maximum - extents[i].minimum;
    return box;
}

// Halves the box with the longest side: of equal ones that with the most pixels, and of those the last. False
// when each holds one colour.
bool SplitLargestBox(std::vector<MedianCutBox>& boxes) {
    std::array<int32_t, 3> longest{};
    for (const MedianCutBox& box : boxes)
        for (size_t i = 0; i < 3; ++i) longest[i] = std::max(longest[i], box.ranges[i]);
    const size_t axis =
        std::max({kGreen, kRed, kBlue}, [&](size_t a, size_t b) { return longest[a] < longest[b]; });
    if (longest[axis] == 0) return false;
    const auto largest =
        std::ranges::max_element(boxes.rbegin(), boxes.rend(), {}, [&](const MedianCutBox& box) {
            return std::pair(box.ranges[axis], box.pixelTotal);
        });
    const std::span<ColorLeaf> leaves = largest->leaves;
    SortBoxLeaves(leaves, axis, longest[axis] / 2);
    *largest = ComputeBoxBounds(leaves.first(leaves.size() / 2));
    boxes.insert(largest.base(), ComputeBoxBounds(leaves.subspan(leaves.size() / 2)));
    return true;
}

// That of most of its pixels, so that white paper stays white, or else their mean; a half is rounded down.
Rgb ColorOfBox(const MedianCutBox& box) {
    const auto most = std::ranges::max_element(box.leaves, {}, &ColorLeaf::pixelCount);
    if (2 * uint64_t(most->pixelCount) > box.pixelTotal) return most->color;
    Rgb mean;
    for (size_t i = 0; i < 3; ++i) {
        uint64_t sum = 0;
        for (const ColorLeaf& leaf : box.leaves) sum += uint64_t(leaf.pixelCount) * leaf.color[i];
        mean[i] = uint8_t((2 * sum + box.pixelTotal - 1) / (2 * box.pixelTotal));
    }
    return mean;
}

Status BuildAdaptivePalette(std::span<ColorLeaf> leaves, size_t maxColors, Palette& palette) {
    std::vector<MedianCutBox> boxes{ComputeBoxBounds(leaves)};
    while (boxes.size() < maxColors && SplitLargestBox(boxes))
        if (const Status status = NextProgressValue()) return status;
    std::ranges::transform(boxes, std::back_inserter(palette), ColorOfBox);
    return kNoError;
}

// Red changes slowest.
Palette ColorCube(std::initializer_list<uint8_t> levels) {
    Palette palette;
    for (const uint8_t red : levels)
        for (const uint8_t green : levels)
            for (const uint8_t blue : levels) palette.push_back({red, green, blue});
    return palette;
}

// Keeps the entries that are nearest to the most pixels.
Palette PruneLeastUsedColors(const Palette& palette, std::span<const ColorLeaf> leaves, size_t keep) {
    FlatPalette flat(palette);
    std::vector<uint32_t> hits(palette.size());
    for (const ColorLeaf& leaf : leaves) hits[flat.FindNearestPaletteEntry(leaf.color)] += leaf.pixelCount;
    std::vector<size_t> order(palette.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](size_t index) { return hits[index]; });
    order.resize(keep);
    std::ranges::sort(order);
    Palette kept(keep);
    std::ranges::transform(order, kept.begin(), [&](size_t index) { return palette[index]; });
    return kept;
}
} // namespace

Status BuildPalette(std::vector<ColorLeaf>& leaves, int32_t& kind, int32_t maxColors, Palette& palette) {
    const size_t most = size_t(std::clamp(maxColors, 1, kMostGifColors));
    if (kind == kPaletteExact && leaves.size() > most) kind = kPaletteAdaptive;
    palette.clear();
    if (kind == kPaletteAdaptive) return BuildAdaptivePalette(leaves, most, palette);
    if (kind == kPaletteExact)
        std::ranges::transform(leaves, std::back_inserter(palette), &ColorLeaf::color);
    else
        palette = kind == kPaletteUniform ? ColorCube({0, 63, 127, 191, 255})
                                          : ColorCube({0, 51, 102, 153, 204, 255});
    if (palette.size() > most) palette = PruneLeastUsedColors(palette, leaves, most);
    return NextProgressValue(int64_t(palette.size()));
}
