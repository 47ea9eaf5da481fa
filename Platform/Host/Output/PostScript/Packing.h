// Bytes as they stand in a PostScript file: packed by zlib, and in the letters of ASCII85.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>
#include <zlib.h>

class PackedBytes {
public:
    using Write = std::function<void(const std::string& text)>;
    explicit PackedBytes(Write write);
    ~PackedBytes() { deflateEnd(&stream); }
    PackedBytes(const PackedBytes&) = delete;

    void Add(std::vector<uint8_t>& bytes) { Pack(bytes.data(), bytes.size(), Z_NO_FLUSH); }
    void End();

private:
    void Pack(uint8_t* bytes, size_t count, int flush);
    void AddLetters(const uint8_t* bytes, size_t count);
    void EndLine();

    const Write write;
    z_stream stream{};
    std::vector<uint8_t> rest; // less than the four bytes that make five letters
    std::string line;
};
