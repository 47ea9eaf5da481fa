#include "Platform/GraphicsFilters/Support/PageLayers.h"

namespace filters {

template <class Visit> void PageLayers::ForEachCell(const Extent& extent, Visit visit) const {
    const auto indexOf = [](double place, double size) {
        return int(std::clamp(place / size, 0.0, kCells - 1.0));
    };
    if (!extent.isThin || !extent.outline) {
        const Box& bounds = extent.bounds;
        const int left = indexOf(bounds.left, cell.x), right = indexOf(bounds.right, cell.x);
        for (int row = indexOf(bounds.top, cell.y); row <= indexOf(bounds.bottom, cell.y); ++row)
            for (int column = left; column <= right; ++column) visit(size_t(row * kCells + column));
        return;
    }
    for (const Contour& contour : extent.outline->contours) {
        const std::vector<Point> corners = contour.Flattened();
        for (size_t i = 1; i < corners.size(); ++i) {
            const Point way = corners[i] - corners[i - 1];
            const double cells = std::max(std::abs(way.x) / cell.x, std::abs(way.y) / cell.y);
            const int steps = int(std::min(2 * cells, 4.0 * kCells)) + 1;
            for (int step = 0; step <= steps; ++step) {
                const Point at = corners[i - 1] + way * (double(step) / steps);
                visit(size_t(indexOf(at.y, cell.y) * kCells + indexOf(at.x, cell.x)));
            }
        }
    }
}

bool PageLayers::IsCoveredAbove(int32_t layer, const Extent& extent) const {
    bool isCovered = false;
    ForEachCell(extent, [&](size_t at) {
        isCovered |= highestArea[at] > layer || (!extent.isThin && highestThin[at] > layer);
    });
    return isCovered;
}

int32_t PageLayers::LayerFor(const Layer& wanted, const Extent& extent) {
    constexpr size_t kMostLayers = 200; // then order yields
    if (highestArea.empty()) {
        highestArea.resize(kCells * kCells);
        highestThin.resize(kCells * kCells);
    }
    const auto last = std::find(layers.rbegin(), layers.rend(), wanted);
    auto number = int32_t(layers.rend() - last); // 0 when there is none
    if (number == 0 ||
        (size_t(number) < layers.size() && layers.size() < kMostLayers && IsCoveredAbove(number, extent))) {
        layers.push_back(wanted);
        number = int32_t(layers.size());
    }
    ForEachCell(extent, [&, &highest = extent.isThin ? highestThin : highestArea](size_t at) {
        highest[at] = std::max(highest[at], number);
    });
    return number;
}

} // namespace filters
