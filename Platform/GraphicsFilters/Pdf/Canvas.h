// What a PDF page draws, on its way to the writer.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Line.h"
#include "Platform/GraphicsFilters/Support/Tiling.h"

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

    // The colour of all pictures, while they only tell where it is: in letters that are small drawings.
    std::optional<StreamColour> ink;

    // A fill and the outline that follows it become one shape. A raster must own its pixels.
    void Add(Item item, float opacity = 1);
    void Flush();

    // Letters that go on where the last ones ended make one text with them, whatever clips begin and end in
    // between and as long as nothing is drawn over them.
    void Add(const Line& line, float opacity);
    void EndLine();

    // The clip that was begun last, when nothing has been drawn in it yet. It can become a shape itself; what
    // is drawn until its end is clipped all the same.
    const Path* FreshClip() {
        EndLine();
        return freshClip && tiles.empty() ? &*freshClip : nullptr;
    }
    bool FillFreshClip(Paint paint, float opacity);

    void BeginLayer(const char* name, bool isVisible) {
        Flush();
        writer.BeginLayer(name, isVisible);
    }
    void EndLayer() {
        Flush();
        writer.EndLayer();
    }

    // What is added in between is repeated over an area. It begins with its cell, as a clip.
    void BeginTile(const Tiling& tiling) {
        EndLine();
        tiles.push_back({tiling, {}});
    }
    void EndTile();

    // In which a shading can be seen.
    Box VisibleArea();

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

    // The letters wait for others, free of all clips that were open when they came.
    struct OpenLine {
        Line line;
        float opacity;
        std::vector<Path> clips = {}; // that began later, and in which nothing else had to be drawn yet
    };
    bool AddJoined(const Tile& tile);
    bool PassesLine(const Item& item);
    void Put(Item item, float opacity);
    void FlushShape();
    void Write(Item& item);

    std::optional<OpenLine> open;
    std::vector<bool> bracketsClip; // of the open ones, whether each is a clip
    std::optional<Entry> filled;    // a shape that waits for its outline
    std::optional<Path> freshClip;
    std::optional<Path> filledClip; // until it ends, or something is drawn in it
    std::vector<Tile> tiles;
};

} // namespace filters
