// Which coefficients go into which scan, and the symbols that stand for them. Scans are coded in parts, on
// all cores:
//
//     CountSymbols(rows, part);                     for each part
//     tables = BuildHuffmanTables(parts);           tells the parts what stands before them
//     bits = EncodePart(rows, part, tables);        for each part
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Frame.h"
#include "TOOLPROJ/rasterio/Jpeg/Huffman.h"

#include <span>

// One that begins at position 0 holds all components, MCU by MCU; a band of higher positions holds one.
struct JpegScan {
    int32_t first, last; // zig-zag positions
    size_t component = 0;

    bool IsBand() const { return first > 0; }
};

// One for a baseline frame. A progressive one, whose rows are all needed, has its DC scan, then the
// components' bands in turns.
std::vector<JpegScan> BuildScans(const JpegFrame& frame, std::span<const JpegTileRow> rows);

// All components share them.
constexpr size_t kDcTable = 0, kAcTable = 1;
using JpegHuffmanTables = std::array<JpegHuffmanTable, 2>;

// Some rows of tiles of a scan, or all of a band, whose symbols go on from row to row.
struct JpegPart {
    JpegScan scan;
    int32_t firstRow, endRow;
    std::array<SymbolCounts, 2> counts{};
    std::array<int32_t, 4> firstValues{}, lastValues{}; // DC, by component
    std::array<int32_t, 4> valuesBefore{};
    int64_t bitsBefore = 0, bits = 0; // in the scan
};

// The rows are those of the part.
void CountSymbols(std::span<const JpegTileRow> rows, JpegPart& part);
JpegHuffmanTables BuildHuffmanTables(std::vector<JpegPart>& parts);
// Appends the scan's entropy-coded data. The part's first byte may be the one in which the part before ends.
std::vector<uint8_t> EncodePart(std::span<const JpegTileRow> rows, const JpegPart& part,
                                const JpegHuffmanTables& tables);
