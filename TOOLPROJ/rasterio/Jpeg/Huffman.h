// Huffman tables made for one image (ITU-T T.81, annex K.2), and the bits that are written with them.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

// How often each symbol occurs.
using SymbolCounts = std::array<uint64_t, 256>;

struct JpegHuffmanTable {
    struct Entry {
        uint16_t code;
        uint8_t length; // 0 for a symbol without a code
    };
    std::array<Entry, 256> entries{};
    std::array<uint8_t, 16> codesOfLength{}; // 1 to 16 bits
    std::vector<uint8_t> order;              // the symbols by their codes
};

// No code is longer than 16 bits or all ones.
JpegHuffmanTable MakeOptimalHuffmanTable(const SymbolCounts& counts);

// Appends a scan's bits, with a zero after each byte 0xFF.
class JpegBitWriter {
public:
    // The first bits of the first byte belong to what stands before, and are 0 here.
    JpegBitWriter(std::vector<uint8_t>& bytes, int firstBit) : bytes(bytes), pendingCount(firstBit) {}

    // At most 32, and nothing set above them.
    void PutBits(uint32_t bits, int count) {
        pending = pending << count | bits;
        pendingCount += count;
        if (pendingCount >= 32) PutWholeBytes();
    }

    // Fills the last byte with zeros.
    void Finish();

private:
    void PutWholeBytes();

    std::vector<uint8_t>& bytes;
    uint64_t pending = 0;
    int pendingCount;
};
