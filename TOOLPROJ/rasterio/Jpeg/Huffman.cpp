#include "TOOLPROJ/rasterio/Jpeg/Huffman.h"

#include <algorithm>

namespace {
// One more symbol takes the code of all ones, which no real one may have.
constexpr size_t kReserved = 256, kSymbols = 257;
constexpr size_t kLongestCode = 16;

std::array<size_t, kSymbols> FindCodeSizes(const SymbolCounts& symbolCounts) {
    std::array<uint64_t, kSymbols> counts;
    std::ranges::copy(symbolCounts, counts.begin());
    counts[kReserved] = 1;
    // Of equally rare ones the highest; kSymbols when there is none.
    const auto findRarest = [&](size_t except) {
        size_t rarest = kSymbols;
        for (size_t i = 0; i < kSymbols; ++i)
            if (counts[i] && i != except && (rarest == kSymbols || counts[i] <= counts[rarest])) rarest = i;
        return rarest;
    };
    std::array<size_t, kSymbols> sizes{}, branchOf;
    for (size_t i = 0; i < kSymbols; ++i) branchOf[i] = i;
    while (true) {
        const size_t first = findRarest(kSymbols), second = findRarest(first);
        if (second == kSymbols) return sizes;
        counts[first] += counts[second];
        counts[second] = 0;
        for (size_t i = 0; i < kSymbols; ++i) {
            if (branchOf[i] != first && branchOf[i] != second) continue;
            branchOf[i] = first;
            ++sizes[i];
        }
    }
}

// How many codes there are of each length, with none too long and without the reserved one.
std::array<int, kSymbols + 1> CountCodeLengths(const std::array<size_t, kSymbols>& sizes) {
    std::array<int, kSymbols + 1> bits{};
    for (const size_t size : sizes) bits[size] += size > 0;
    for (size_t length = kSymbols; length > kLongestCode; --length) {
        while (bits[length] > 0) {
            size_t shorter = length - 2;
            while (bits[shorter] == 0) --shorter;
            bits[length] -= 2;
            bits[length - 1] += 1;
            bits[shorter + 1] += 2;
            bits[shorter] -= 1;
        }
    }
    size_t longest = kLongestCode;
    while (longest > 0 && bits[longest] == 0) --longest;
    if (longest > 0) --bits[longest];
    return bits;
}
} // namespace

JpegHuffmanTable MakeOptimalHuffmanTable(const SymbolCounts& counts) {
    const auto sizes = FindCodeSizes(counts);
    const auto bits = CountCodeLengths(sizes);
    JpegHuffmanTable table;
    for (size_t symbol = 0; symbol < kReserved; ++symbol)
        if (sizes[symbol]) table.order.push_back(uint8_t(symbol));
    std::ranges::stable_sort(table.order, {}, [&](uint8_t symbol) { return sizes[symbol]; });

    auto symbol = table.order.begin();
    uint32_t code = 0;
    for (size_t length = 1; length <= kLongestCode; ++length, code <<= 1) {
        table.codesOfLength[length - 1] = uint8_t(bits[length]);
        for (int i = 0; i < bits[length]; ++i) table.entries[*symbol++] = {uint16_t(code++), uint8_t(length)};
    }
    return table;
}

void JpegBitWriter::PutWholeBytes() {
    int left = pendingCount;
    for (; left >= 8; left -= 8) {
        const uint8_t byte = uint8_t(pending >> (left - 8));
        bytes.push_back(byte);
        if (byte == 0xFF) bytes.push_back(0);
    }
    pendingCount = left;
}

void JpegBitWriter::Finish() {
    PutBits(0, -pendingCount & 7);
    PutWholeBytes();
}
