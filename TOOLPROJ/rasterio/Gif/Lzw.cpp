#include "TOOLPROJ/rasterio/Gif/Passes.h"

namespace {
constexpr uint32_t kLastCode = 4095;

// The strings that have a code: each is an earlier one and one more index.
class LzwStringTable {
public:
    explicit LzwStringTable(uint32_t endCode) : endCode(endCode) { ResetLzwTable(); }

    void ResetLzwTable() {
        std::ranges::fill(slots, 0);
        lastCode = endCode;
    }
    bool IsFull() const { return lastCode == kLastCode; }

    // The string's code; 0 when it had none, and has been given the next.
    uint32_t FindOrAddLzwString(uint32_t prefix, uint8_t character) {
        const uint32_t string = prefix << 8 | character;
        size_t slot = string * 2654435761u >> (32 - kSlotBits);
        for (; slots[slot] != 0; slot = (slot + 1) % (1 << kSlotBits))
            if (slots[slot] >> 12 == string) return slots[slot] & kLastCode;
        slots[slot] = string << 12 | ++lastCode;
        return 0;
    }

private:
    static constexpr int kSlotBits = 14;

    const uint32_t endCode;
    uint32_t lastCode = 0;
    std::vector<uint32_t> slots = std::vector<uint32_t>(1 << kSlotBits); // a string and its code, or 0
};

// Packs codes from the lowest bit on. They grow wider as the reader's table fills, by one string a code.
class LzwCodeWriter {
public:
    explicit LzwCodeWriter(int32_t codeSize) : clearCode(1u << codeSize), firstWidth(codeSize + 1) {}

    void EmitLzwCode(uint32_t code) {
        pending |= code << pendingCount;
        for (pendingCount += width; pendingCount >= 8; pendingCount -= 8, pending >>= 8)
            bytes.push_back(uint8_t(pending));
        if (++counter == 1u << width && counter <= kLastCode) ++width;
    }
    void EmitClearCode() {
        EmitLzwCode(clearCode);
        width = firstWidth;
        counter = endCode;
    }
    std::vector<uint8_t> Finish() {
        EmitLzwCode(endCode);
        if (pendingCount > 0) bytes.push_back(uint8_t(pending));
        return std::move(bytes);
    }

    const uint32_t clearCode, endCode = clearCode + 1;

private:
    const int32_t firstWidth;
    int32_t width = firstWidth, pendingCount = 0;
    uint32_t counter = endCode, pending = 0;
    std::vector<uint8_t> bytes;
};
} // namespace

std::vector<uint8_t> CompressLzw(std::span<const uint8_t> indices, int32_t codeSize) {
    LzwCodeWriter writer(codeSize);
    LzwStringTable table(writer.endCode);
    writer.EmitClearCode();
    uint32_t prefix = indices[0];
    for (const uint8_t index : indices.subspan(1)) {
        if (const uint32_t code = table.FindOrAddLzwString(prefix, index)) {
            prefix = code;
            continue;
        }
        writer.EmitLzwCode(prefix);
        prefix = index;
        if (table.IsFull()) {
            writer.EmitClearCode();
            table.ResetLzwTable();
        }
    }
    writer.EmitLzwCode(prefix);
    return writer.Finish();
}
