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
    struct Group {
        Transparency transparency = {};
    };
    struct End {}; // of a clip or group
    using Item = std::variant<Shape, Text, Raster, Clip, Group, End>;

    explicit Canvas(Writer& writer) : writer(writer) {}

    // A fill and the outline that follows it become one shape. A raster must own its pixels.
    void Add(Item item, float opacity = 1);
    void Flush();

    // The clip that was begun last, when nothing has been drawn in it yet. It can become a shape itself; what
    // is drawn until its end is clipped all the same.
    const Path* FreshClip() const { return freshClip && tiles.empty() ? &*freshClip : nullptr; }
    bool FillFreshClip(Paint paint, float opacity);

    void BeginLayer(const char* name, bool isVisible) {
        Flush();
        writer.BeginLayer(name, isVisible);
    }
    void EndLayer() {
        Flush();
        writer.EndLayer();
    }

    // What is added in between is repeated over an area, by two steps on the page.
    struct Tiling {
        Point across, down;
        double firstColumn, lastColumn, firstRow, lastRow;

        double Count() const { return (lastColumn - firstColumn + 1) * (lastRow - firstRow + 1); }
    };
    void BeginTile(const Tiling& tiling) { tiles.push_back({tiling, {}}); }
    void EndTile();

    // In which a shading can be seen.
    Box VisibleArea() const;

    Writer& writer;

private:
    struct Entry {
        Item item;
        float opacity;
    };
    struct Tile {
        Tiling tiling;
        std::vector<Entry> entries;
    };

    void Write(Item& item);

    std::optional<Entry> filled; // a shape that waits for its outline
    std::optional<Path> freshClip;
    std::optional<Path> filledClip; // until it ends, or something is drawn in it
    std::vector<Tile> tiles;
};

} // namespace filters
