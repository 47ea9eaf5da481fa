// Puts numbers at the end of a block of bytes.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

class ByteWriter {
public:
    explicit ByteWriter(bool isBigEndian) : isBigEndian(isBigEndian) {}

    void Byte(uint32_t value) { Put(value, 1); }
    void Short(uint32_t value) { Put(value, 2); }
    void Long(uint32_t value) { Put(value, 4); }
    void Bytes(std::span<const uint8_t> more) { bytes.insert(bytes.end(), more.begin(), more.end()); }
    void Text(std::string_view text) { bytes.insert(bytes.end(), text.begin(), text.end()); }

    std::vector<uint8_t> bytes;

private:
    void Put(uint32_t value, int count) {
        for (int i = 0; i < count; ++i)
            bytes.push_back(uint8_t(value >> 8 * (isBigEndian ? count - 1 - i : i)));
    }

    const bool isBigEndian;
};
