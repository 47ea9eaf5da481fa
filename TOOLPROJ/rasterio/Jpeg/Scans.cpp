#include "TOOLPROJ/rasterio/Jpeg/Scans.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <limits>

namespace {
constexpr int32_t kLastPosition = 63;

// Positions whose coefficients are used about equally often go into one band. The lowest band comes last.
std::vector<JpegScan> FindBands(const JpegComponent& component, size_t number) {
    std::array<uint32_t, 64> nonZeroCounts{};
    for (int32_t row = 0; row < component.mcuRows * component.factor; ++row)
        for (int32_t column = 0; column < component.mcusPerRow * component.factor; ++column)
            for (uint64_t left = component.GetComponentBlock(row, column).nonZero; left; left &= left - 1)
                ++nonZeroCounts[size_t(std::countr_zero(left))];

    // The last threshold takes whatever is left: with the blocks beyond the edge a share may be above 1.
    constexpr float kThresholds[] = {0, 0.1f, 0.5f, 0.8f, std::numeric_limits<float>::infinity()};
    const double blockCount = double(component.blockRows) * component.blocksPerRow;
    std::vector<JpegScan> bands;
    int32_t position = kLastPosition;
    for (const float threshold : kThresholds) {
        const int32_t last = position;
        while (position > 0 && nonZeroCounts[size_t(position)] / blockCount <= threshold) --position;
        if (position < last) bands.push_back({position + 1, last, number});
    }
    return bands;
}

// Goes through a scan and hands each symbol to put(table, symbol, following bits, their count).
template <class Put> class ScanCoder {
public:
    ScanCoder(const JpegScan& scan, Put put)
        : scan(scan), put(put), runLimit(scan.IsBand() ? 32767 : 1),
          acPositions((~0ull >> (kLastPosition - scan.last)) & (~0ull << std::max(scan.first, 1))) {}

    void Encode(const JpegFrame& frame) {
        if (scan.IsBand()) return EncodeBand(frame.components[scan.component]);
        std::array<int32_t, 4> predictors{};
        for (int32_t row = 0; row < frame.components[0].mcuRows; ++row)
            for (int32_t column = 0; column < frame.components[0].mcusPerRow; ++column)
                for (size_t i = 0; i < frame.components.size(); ++i)
                    EncodeMcu(frame.components[i], row, column, predictors[i]);
    }

private:
    void EncodeBand(const JpegComponent& component) {
        for (int32_t row = 0; row < component.blockRows; ++row)
            for (int32_t column = 0; column < component.blocksPerRow; ++column)
                EncodeBlock(component.GetComponentBlock(row, column));
        EncodeRunSymbol();
    }

    void EncodeMcu(const JpegComponent& component, int32_t mcuRow, int32_t mcuColumn, int32_t& predictor) {
        const int32_t factor = component.factor;
        for (int32_t row = mcuRow * factor; row < (mcuRow + 1) * factor; ++row) {
            for (int32_t column = mcuColumn * factor; column < (mcuColumn + 1) * factor; ++column) {
                const JpegBlock& block = component.GetComponentBlock(row, column);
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
        const int size = int(std::bit_width(uint32_t(std::abs(value))));
        put(table, uint32_t(zeros << 4 | size), uint32_t(value - (value < 0)) & ((1u << size) - 1), size);
    }

    // The blocks that have ended in zeros since the last symbol.
    void EncodeRunSymbol() {
        if (endOfBandRun == 0) return;
        const int size = int(std::bit_width(endOfBandRun)) - 1;
        put(kAcTable, uint32_t(size << 4), endOfBandRun - (1u << size), size);
        endOfBandRun = 0;
    }

    const JpegScan scan;
    Put put;
    const uint32_t runLimit;
    const uint64_t acPositions;
    uint32_t endOfBandRun = 0;
};
} // namespace

std::vector<JpegScan> BuildScans(const JpegFrame& frame) {
    if (!frame.isProgressive) return {{0, kLastPosition}};
    std::vector<std::vector<JpegScan>> bands;
    bands.reserve(frame.components.size());
    for (const JpegComponent& component : frame.components)
        bands.push_back(FindBands(component, bands.size()));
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

JpegHuffmanTables BuildHuffmanTables(const JpegFrame& frame, const std::vector<JpegScan>& scans) {
    std::array<SymbolCounts, 2> counts{};
    for (const JpegScan& scan : scans)
        ScanCoder(scan, [&](size_t table, uint32_t symbol, uint32_t, int) {
            ++counts[table][symbol];
        }).Encode(frame);
    return {MakeOptimalHuffmanTable(counts[kDcTable]), MakeOptimalHuffmanTable(counts[kAcTable])};
}

void EncodeScan(const JpegFrame& frame, const JpegScan& scan, const JpegHuffmanTables& tables,
                std::vector<uint8_t>& file) {
    JpegBitWriter writer(file);
    ScanCoder(scan, [&](size_t table, uint32_t symbol, uint32_t bits, int count) {
        const auto [code, length] = tables[table].entries[symbol];
        writer.PutBits(uint32_t(code) << count | bits, length + count);
    }).Encode(frame);
    writer.Finish();
}
