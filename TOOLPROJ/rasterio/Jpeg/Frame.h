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

// A component's blocks in one row of the image's tiles.
class JpegBlocks {
public:
    // In samples.
    JpegBlocks(int32_t height, int32_t width, int32_t factor)
        : factor(factor), rows(Blocks(height, 1)), columns(Blocks(width, 1)), mcuRows(Blocks(height, factor)),
          mcuColumns(Blocks(width, factor)),
          blocks(std::make_unique_for_overwrite<JpegBlock[]>(Place(mcuRows * factor, 0))) {}

    // Also those beyond the edge that make the last MCUs whole.
    JpegBlock& At(int32_t row, int32_t column) const { return blocks[Place(row, column)]; }
    JpegBlock& Last() const { return At(mcuRows * factor - 1, mcuColumns * factor - 1); }

    const int32_t factor, rows, columns, mcuRows, mcuColumns;

private:
    static int32_t Blocks(int32_t samples, int32_t factor) {
        return (samples + kBlockSide * factor - 1) / (kBlockSide * factor);
    }
    size_t Place(int32_t row, int32_t column) const {
        return size_t(row) * size_t(mcuColumns * factor) + size_t(column);
    }

    std::unique_ptr<JpegBlock[]> blocks;
};
using JpegTileRow = std::vector<JpegBlocks>; // by component
