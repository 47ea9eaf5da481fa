// Which layer of a page each shape goes to.
#pragma once

#include "Platform/GraphicsFilters/Support/Path.h"

#include <cstdint>
#include <string>

namespace filters {

struct Layer {
    std::string name; // none: what lies outside of all layers
    bool isVisible = true;

    friend bool operator==(const Layer&, const Layer&) = default;
};

// What an object covers. Thin lines and small letters may lie on each other in any order.
struct Extent {
    Extent(const Box& bounds, bool isThin = false, const Path* outline = nullptr)
        : bounds(bounds), isThin(isThin), outline(outline) {}

    Box bounds;
    bool isThin;
    const Path* outline; // none for texts and pictures; thin ones cover only what they touch
};

// Files leave a layer and go back to it, some for each line. A shape goes on with the layer that is there, as
// long as it covers no other one than in the file; else it begins a further layer of the same name.
class PageLayers {
public:
    explicit PageLayers(Point page = {}) : cell{page.x / kCells, page.y / kCells} {}

    // While nothing but this has been asked for, the page has no layers, and its shapes needn't be told.
    bool StaysPlain() {
        if (layers.empty()) layers.emplace_back();
        return layers.size() == 1 && layers[0] == Layer();
    }

    // The number of the shape's layer, from 1 for the lowest.
    int32_t LayerFor(const Layer& wanted, const Extent& extent);

private:
    static constexpr int kCells = 256; // across the page, and down

    template <class Visit> void ForEachCell(const Extent& extent, Visit visit) const;
    bool IsCoveredAbove(int32_t layer, const Extent& extent) const;

    Point cell;
    std::vector<Layer> layers;
    std::vector<int32_t> highestArea, highestThin; // layer in each cell
};

} // namespace filters
