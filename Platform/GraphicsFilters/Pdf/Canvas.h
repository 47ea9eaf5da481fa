// What a PDF page draws, on its way to the writer.
#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"

#include <variant>

namespace filters {

class Canvas {
public:
    struct Shape {
        Path path;
        Style style;
    };
    struct Clip {
        Path path;
    };
    struct Group {};
    struct End {}; // of a clip or group
    using Item = std::variant<Shape, Text, Raster, Clip, Group, End>;

    explicit Canvas(Writer& writer) : writer(writer) {}

    // A fill and the outline that follows it become one shape. A raster must own its pixels.
    void Add(Item item);
    void Flush();

    // What is added in between is repeated over an area, by two steps on the page.
    struct Tiling {
        Point across, down;
        double firstColumn, lastColumn, firstRow, lastRow;
    };
    void BeginTile(const Tiling& tiling) { tiles.push_back({tiling, {}}); }
    void EndTile();

    // In which a shading can be seen.
    Box VisibleArea() const;

    Writer& writer;

private:
    struct Tile {
        Tiling tiling;
        std::vector<Item> items;
    };

    std::optional<Shape> filled; // that waits for its outline
    std::vector<Tile> tiles;
    size_t repeated = 0; // items, on the whole page
};

} // namespace filters
