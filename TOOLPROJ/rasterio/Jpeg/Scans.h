// Which coefficients go into which scan, and the symbols that stand for them. Scans are coded in parts, on
// all cores:
//
//     CountSymbols(part, rows);                  of each part
//     tables = BuildHuffmanTables(parts);        tells the parts what stands before them
//     bytes = EncodePart(part, rows, tables);    of each part
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Frame.h"
#include "TOOLPROJ/rasterio/Jpeg/Huffman.h"

#include <functional>
#include <span>

// One that begins at position 0 holds all components, MCU by MCU; a band of higher positions holds one.
struct JpegScan {
    int32_t first, last; // zig-zag positions
    size_t component = 0;

    bool IsBand() const { return first > 0; }
};

// One for a baseline frame. A progressive one, whose rows are all needed, has its DC scan, then the
// components' bands in turns.
std::vector<JpegScan> BuildScans(const JpegFrame& frame, std::span<const JpegMcuRow> rows);

// All components share them.
constexpr size_t kDcTable = 0, kAcTable = 1;
using JpegHuffmanTables = std::array<JpegHuffmanTable, 2>;

// Some rows of a scan. A band is never divided, since its symbols go on from row to row.
struct JpegPart {
    JpegScan scan;
    int32_t firstRow, endRow; // of MCUs
    std::array<SymbolCounts, 2> counts{};
    std::array<int32_t, 4> firstValues{}, lastValues{}; // DC, by component
    std::array<int32_t, 4> valuesBefore{};
    int64_t bitsBefore = 0, bits = 0; // in the scan

    // With room for the zeros behind bytes 0xFF.
    size_t MostBytes() const { return size_t(bits / 8 + bits / 256); }
};

// Gives a row until it is asked for the next one.
using JpegRowSource = std::function<const JpegMcuRow&(int32_t number)>;

void CountSymbols(JpegPart& part, const JpegRowSource& rows);
JpegHuffmanTables BuildHuffmanTables(std::vector<JpegPart>& parts);
// The part's entropy-coded data. Its first byte may be the one in which the part before ends.
std::vector<uint8_t> EncodePart(const JpegPart& part, const JpegRowSource& rows,
                                const JpegHuffmanTables& tables);
