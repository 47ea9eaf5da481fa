// A transformed image: all that a JPEG file says of it.
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Block.h"

#include <memory>
#include <vector>

using JpegCoefficientStore = std::unique_ptr<JpegBlock[]>; // row by row

// Luminance, a chrominance or an ink, with all its blocks.
class JpegComponent {
public:
    // The sampling factor is 1 or 2, across and down alike.
    JpegComponent(int32_t height, int32_t width, int32_t factor, uint8_t tableId)
        : factor(factor), tableId(tableId), blockRows(Blocks(height, 1)), blocksPerRow(Blocks(width, 1)),
          mcuRows(Blocks(height, factor)), mcusPerRow(Blocks(width, factor)),
          store(std::make_unique_for_overwrite<JpegBlock[]>(Place(mcuRows * factor, 0))) {}

    // Also those beyond the edge that make the last MCUs whole.
    JpegBlock& GetComponentBlock(int32_t row, int32_t column) const { return store[Place(row, column)]; }

    const int32_t factor;
    const uint8_t tableId;
    const int32_t blockRows, blocksPerRow;
    const int32_t mcuRows, mcusPerRow;

private:
    static int32_t Blocks(int32_t samples, int32_t factor) {
        return (samples + kBlockSide * factor - 1) / (kBlockSide * factor);
    }
    size_t Place(int32_t row, int32_t column) const {
        return size_t(row) * size_t(mcusPerRow * factor) + size_t(column);
    }

    JpegCoefficientStore store;
};

struct JpegFrame {
    bool isProgressive;
    int32_t height, width;
    int32_t horizontalDensity, verticalDensity; // dots an inch
    std::array<JpegQuantTable, 2> quantTables;  // by their ids
    std::vector<JpegComponent> components;      // 1 grey, 3 YCbCr, 4 CMYK with 255 for no ink
};

std::vector<uint8_t> WriteJpegFile(const JpegFrame& frame);
