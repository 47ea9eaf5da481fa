// What a JPEG file says of an image, and the coefficients that it holds.
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Block.h"

#include <memory>
#include <vector>

// Luminance, a chrominance or an ink.
struct JpegComponent {
    int32_t factor; // of its sampling: 1 or 2, across and down alike
    uint8_t tableId;
};

struct JpegFrame {
    bool isProgressive;
    int32_t height, width;
    int32_t horizontalDensity, verticalDensity; // dots an inch
    std::array<JpegQuantTable, 2> quantTables;  // by their ids
    std::vector<JpegComponent> components;      // 1 grey, 3 YCbCr, 4 CMYK with 255 for no ink
};

// A component's blocks in a row of MCUs.
class JpegBlocks {
public:
    JpegBlocks(int32_t width, int32_t factor) // in samples
        : factor(factor), columns((width + kBlockSide - 1) / kBlockSide),
          mcuColumns((columns + factor - 1) / factor),
          blocks(std::make_unique<JpegBlock[]>(Place(factor, 0))) {}

    // Also those beyond the edge that make the MCUs whole.
    JpegBlock& At(int32_t row, int32_t column) const { return blocks[Place(row, column)]; }
    JpegBlock& Last() const { return At(factor - 1, mcuColumns * factor - 1); }

    int32_t factor, columns, mcuColumns;
    int32_t rows = 0; // that lie in the image

private:
    size_t Place(int32_t row, int32_t column) const {
        return size_t(row) * size_t(mcuColumns * factor) + size_t(column);
    }

    std::unique_ptr<JpegBlock[]> blocks;
};
using JpegMcuRow = std::vector<JpegBlocks>; // by component
