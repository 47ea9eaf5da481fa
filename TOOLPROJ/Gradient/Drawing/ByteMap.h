// Maps of one byte a pixel, and the shapes that are filled into them.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Windows/Types.h"

#include <algorithm>
#include <vector>

struct ByteMap {
    int32_t width = 0, height = 0;
    std::vector<uint8_t> bytes; // row after row

    ByteMap(int32_t width, int32_t height, uint8_t value = 0)
        : width(std::max(width, 0)), height(std::max(height, 0)),
          bytes(size_t(this->width) * size_t(this->height), value) {}

    uint8_t* Row(int32_t y) { return bytes.data() + ptrdiff_t(y) * width; }
    PSPixelMap View(ImageMode mode) { return {1, {0, 0, height, width}, mode, width, 1, 1, bytes.data()}; }

    // Replaces each byte by its entry of a table.
    void LookUp(const uint8_t* table) {
        for (uint8_t& value : bytes) value = table[value];
    }
};

using PixelContour = std::vector<POINT>;

// Fills shapes into a map, each over those before, and cuts them off at its edges. Both ends of every range
// belong to it, in either order. The map has the last of them when the painter goes.
//
// A gradient is made of hundreds of shapes, each a little smaller than the one before. So a row's spans wait
// until the next value has come to that row, and only what it leaves uncovered of them is written.
class MapPainter {
public:
    explicit MapPainter(ByteMap& map) : map(map), rows(size_t(map.height)) {}
    ~MapPainter();
    MapPainter(const MapPainter&) = delete;

    // Added to all coordinates.
    void SetRasterOrigin(int32_t x, int32_t y) { origin = {x, y}; }

    void FillSpan(int32_t x0, int32_t x1, int32_t y, uint8_t value);
    void FillColumn(int32_t x, int32_t y0, int32_t y1, uint8_t value) { FillBox(y0, x, y1, x, value); }
    void FillBox(int32_t y0, int32_t x0, int32_t y1, int32_t x1, uint8_t value);

    // The ellipse round the box's corners.
    void FillEllipse(int32_t y0, int32_t x0, int32_t y1, int32_t x1, uint8_t value);

    // What lies within an odd number of closed outlines.
    void FillPolygon(const std::vector<PixelContour>& contours, uint8_t value);

private:
    struct Span {
        int32_t left, right; // right lies just outside
    };
    struct Layer {
        uint8_t value = 0;
        std::vector<Span> spans;
    };
    struct WaitingRow {
        Layer below, above;
    };

    void Write(int32_t y, Layer& layer);
    void FillMidpointEllipse(POINT centre, int32_t a, int32_t b, uint8_t value);

    ByteMap& map;
    std::vector<WaitingRow> rows;
    POINT origin{};
};
