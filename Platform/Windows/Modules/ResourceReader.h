// Reads the packed records of resources one value after the other. What lies past the end reads as 0.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>

namespace loader {

class ResourceReader {
public:
    explicit ResourceReader(std::span<const std::byte> bytes) : bytes(bytes) {}

    template <class Number = uint16_t> Number Next() {
        Number number{};
        if (bytes.size() - position >= sizeof number)
            std::memcpy(&number, &bytes[position], sizeof number);
        else
            damaged = true;
        Skip(sizeof number);
        return number;
    }
    // Up to a zero.
    std::u16string NextText() {
        std::u16string text;
        for (char16_t unit = Next(); unit != 0; unit = Next()) text.push_back(unit);
        return text;
    }
    void Skip(size_t count) { position += count < bytes.size() - position ? count : bytes.size() - position; }
    void Align() { Skip(-position & 3); } // to 4 bytes from the start

    bool Damaged() const { return damaged; }

private:
    std::span<const std::byte> bytes;
    size_t position = 0;
    bool damaged = false;
};

} // namespace loader
