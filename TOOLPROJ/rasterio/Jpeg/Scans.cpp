#include "TOOLPROJ/rasterio/Jpeg/Scans.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <limits>

namespace {
constexpr int32_t kLastPosition = 63;

// Positions whose coefficients are used about equally often go into one band. The lowest band comes last.
std::vector<JpegScan> FindBands(std::span<const JpegMcuRow> rows, size_t component) {
    std::array<uint32_t, 64> nonZeroCounts{};
    double blockCount = 0;
    for (const JpegMcuRow& mcus : rows) {
        const JpegBlocks& blocks = mcus[component];
        blockCount += double(blocks.rows) * blocks.columns;
        for (int32_t row = 0; row < blocks.factor; ++row)
            for (int32_t column = 0; column < blocks.mcuColumns * blocks.factor; ++column)
                for (uint64_t left = blocks.At(row, column).nonZero; left; left &= left - 1)
                    ++nonZeroCounts[size_t(std::countr_zero(left))];
    }

    // The last threshold takes whatever is left: with the blocks beyond the edge a share may be above 1.
    constexpr float kThresholds[] = {0, 0.1f, 0.5f, 0.8f, std::numeric_limits<float>::infinity()};
    std::vector<JpegScan> bands;
    int32_t position = kLastPosition;
    for (const float threshold : kThresholds) {
        const int32_t last = position;
        while (position > 0 && nonZeroCounts[size_t(position)] / blockCount <= threshold) --position;
        if (position < last) bands.push_back({position + 1, last, component});
    }
    return bands;
}

int SizeOf(int32_t value) {
    return int(std::bit_width(uint32_t(std::abs(value))));
}

// How many bits follow a symbol: those of a value, or of a run of blocks that end in zeros.
int BitsAfter(size_t symbol) {
    const size_t size = symbol & 15, zeros = symbol >> 4;
    return int(size ? size : zeros % 15);
}

// Goes through a part and hands each symbol to put(table, symbol, following bits, their count).
template <class Put> class ScanCoder {
public:
    ScanCoder(const JpegPart& part, Put put)
        : part(part), scan(part.scan), put(put), runLimit(scan.IsBand() ? 32767 : 1),
          acPositions((~0ull >> (kLastPosition - scan.last)) & (~0ull << std::max(scan.first, 1))),
          predictors(part.valuesBefore) {}

    void Encode(const JpegRowSource& rows) {
        for (int32_t number = part.firstRow; number < part.endRow; ++number) {
            const JpegMcuRow& row = rows(number);
            scan.IsBand() ? EncodeBand(row[scan.component]) : EncodeMcus(row);
        }
        EncodeRunSymbol();
    }

private:
    void EncodeBand(const JpegBlocks& blocks) {
        for (int32_t row = 0; row < blocks.rows; ++row)
            for (int32_t column = 0; column < blocks.columns; ++column) EncodeBlock(blocks.At(row, column));
    }

    void EncodeMcus(const JpegMcuRow& row) {
        for (int32_t mcu = 0; mcu < row[0].mcuColumns; ++mcu)
            for (size_t i = 0; i < row.size(); ++i) EncodeMcu(row[i], mcu, predictors[i]);
    }

    void EncodeMcu(const JpegBlocks& blocks, int32_t mcu, int32_t& predictor) {
        const int32_t factor = blocks.factor;
        for (int32_t row = 0; row < factor; ++row) {
            for (int32_t column = mcu * factor; column < (mcu + 1) * factor; ++column) {
                const JpegBlock& block = blocks.At(row, column);
                EncodeValue(kDcTable, 0, block.coefficients[0] - predictor);
                predictor = block.coefficients[0];
                if (scan.last > 0) EncodeBlock(block);
            }
        }
    }

    // Its AC coefficients.
    void EncodeBlock(const JpegBlock& block) {
        constexpr uint32_t kSixteenZeros = 0xF0;
        uint64_t left = block.nonZero & acPositions;
        if (left) EncodeRunSymbol();
        int32_t next = std::max(scan.first, 1);
        for (; left; left &= left - 1) {
            const int32_t position = std::countr_zero(left);
            int32_t zeros = position - next;
            for (; zeros > 15; zeros -= 16) put(kAcTable, kSixteenZeros, 0, 0);
            EncodeValue(kAcTable, zeros, block.coefficients[size_t(position)]);
            next = position + 1;
        }
        if (next <= scan.last && ++endOfBandRun == runLimit) EncodeRunSymbol();
    }

    void EncodeValue(size_t table, int32_t zeros, int32_t value) {
        const int size = SizeOf(value);
        put(table, uint32_t(zeros << 4 | size), uint32_t(value - (value < 0)) & ((1u << size) - 1), size);
    }

    // The blocks that have ended in zeros since the last symbol.
    void EncodeRunSymbol() {
        if (endOfBandRun == 0) return;
        const int size = int(std::bit_width(endOfBandRun)) - 1;
        put(kAcTable, uint32_t(size << 4), endOfBandRun - (1u << size), size);
        endOfBandRun = 0;
    }

    const JpegPart& part;
    const JpegScan scan;
    Put put;
    const uint32_t runLimit;
    const uint64_t acPositions;
    std::array<int32_t, 4> predictors;
    uint32_t endOfBandRun = 0;
};
} // namespace

std::vector<JpegScan> BuildScans(const JpegFrame& frame, std::span<const JpegMcuRow> rows) {
    if (!frame.isProgressive) return {{0, kLastPosition}};
    std::vector<std::vector<JpegScan>> bands;
    for (size_t i = 0; i < frame.components.size(); ++i) bands.push_back(FindBands(rows, i));
    std::vector<JpegScan> scans{{0, 0}};
    while (!std::ranges::all_of(bands, &std::vector<JpegScan>::empty)) {
        for (std::vector<JpegScan>& left : bands) {
            if (left.empty()) continue;
            scans.push_back(left.back());
            left.pop_back();
        }
    }
    return scans;
}

void CountSymbols(JpegPart& part, const JpegRowSource& rows) {
    const auto noteValues = [&](int32_t number) -> const JpegMcuRow& {
        const JpegMcuRow& row = rows(number);
        for (size_t i = 0; i < row.size(); ++i) {
            if (number == part.firstRow) part.firstValues[i] = row[i].At(0, 0).coefficients[0];
            part.lastValues[i] = row[i].Last().coefficients[0];
        }
        return row;
    };
    ScanCoder(part, [&](size_t table, uint32_t symbol, uint32_t, int) {
        ++part.counts[table][symbol];
    }).Encode(noteValues);
}

JpegHuffmanTables BuildHuffmanTables(std::vector<JpegPart>& parts) {
    std::array<SymbolCounts, 2> all{};
    for (size_t number = 0; number < parts.size(); ++number) {
        JpegPart& part = parts[number];
        // The first values were counted as if nothing stood before them.
        if (part.firstRow > 0) part.valuesBefore = parts[number - 1].lastValues;
        for (size_t i = 0; i < part.firstValues.size() && !part.scan.IsBand(); ++i) {
            --part.counts[kDcTable][size_t(SizeOf(part.firstValues[i]))];
            ++part.counts[kDcTable][size_t(SizeOf(part.firstValues[i] - part.valuesBefore[i]))];
        }
        for (size_t table = 0; table < all.size(); ++table)
            for (size_t symbol = 0; symbol < all[table].size(); ++symbol)
                all[table][symbol] += part.counts[table][symbol];
    }
    const JpegHuffmanTables tables{MakeOptimalHuffmanTable(all[kDcTable]),
                                   MakeOptimalHuffmanTable(all[kAcTable])};
    for (size_t number = 0; number < parts.size(); ++number) {
        JpegPart& part = parts[number];
        if (part.firstRow > 0) part.bitsBefore = parts[number - 1].bitsBefore + parts[number - 1].bits;
        for (size_t table = 0; table < tables.size(); ++table)
            for (size_t symbol = 0; symbol < all[table].size(); ++symbol)
                part.bits += int64_t(part.counts[table][symbol]) *
                             (tables[table].entries[symbol].length + BitsAfter(symbol));
    }
    return tables;
}

std::vector<uint8_t> EncodePart(const JpegPart& part, const JpegRowSource& rows,
                                const JpegHuffmanTables& tables) {
    std::vector<uint8_t> bytes;
    bytes.reserve(part.MostBytes());
    JpegBitWriter writer(bytes, int(part.bitsBefore % 8));
    ScanCoder(part, [&](size_t table, uint32_t symbol, uint32_t bits, int count) {
        const auto [code, length] = tables[table].entries[symbol];
        writer.PutBits(uint32_t(code) << count | bits, length + count);
    }).Encode(rows);
    writer.Finish();
    return bytes;
}
