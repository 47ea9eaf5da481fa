// Which coefficients go into which scan, and the symbols that stand for them.
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Frame.h"
#include "TOOLPROJ/rasterio/Jpeg/Huffman.h"

// One that begins at position 0 holds all components, MCU by MCU; a band of higher positions holds one.
struct JpegScan {
    int32_t first, last; // zig-zag positions
    size_t component = 0;

    bool IsBand() const { return first > 0; }
};

// One for a baseline frame. A progressive one has its DC scan, then the components' bands in turns.
std::vector<JpegScan> BuildScans(const JpegFrame& frame);

// All components share them.
constexpr size_t kDcTable = 0, kAcTable = 1;
using JpegHuffmanTables = std::array<JpegHuffmanTable, 2>;

JpegHuffmanTables BuildHuffmanTables(const JpegFrame& frame, const std::vector<JpegScan>& scans);

// Appends the scan's entropy-coded data.
void EncodeScan(const JpegFrame& frame, const JpegScan& scan, const JpegHuffmanTables& tables,
                std::vector<uint8_t>& file);
