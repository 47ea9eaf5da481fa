// The compression of version 3.5 documents, in the direction that the module doesn't have.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <numeric>
#include <string>
#include <vector>

namespace proof {
constexpr size_t kChunkSize = 120, kLeastSizeWithTable = 200, kTableSize = 30;

inline std::string RunCoded(const std::string& plain) {
    std::string coded;
    for (size_t at = 0, end; at < plain.size(); at = end) {
        end = std::min(plain.find_first_not_of(plain[at], at), plain.size());
        if (end - at > 1) {
            coded += {char(1 - int(end - at)), plain[at]};
            continue;
        }
        while (end < plain.size() && plain.compare(end, 3, std::string(3, plain[end])) != 0) ++end;
        coded += char(end - at - 1) + plain.substr(at, end - at);
    }
    return coded;
}

// With a spare byte, a chunk that run coding doesn't shorten stays as it is.
inline std::string CheckedBlock(std::string chunk, bool hasSpareByte) {
    if (hasSpareByte) chunk += '?';
    std::string block = RunCoded(chunk);
    if (hasSpareByte && block.size() >= chunk.size()) block = chunk;
    return block + char(std::accumulate(block.begin(), block.end(), 0));
}

inline std::string FrequentBytes(const std::vector<std::string>& blocks) {
    std::array<int, 256> counts{};
    for (const std::string& block : blocks)
        for (const char byte : block) ++counts[uint8_t(byte)];
    std::string table(counts.size(), 0);
    std::iota(table.begin(), table.end(), char(0));
    std::stable_sort(table.begin(), table.end(),
                     [&](uint8_t first, uint8_t second) { return counts[first] > counts[second]; });
    return table.substr(0, kTableSize);
}

inline std::string HalfByteCoded(const std::string& block, const std::string& table) {
    std::vector<int> codes;
    for (const char byte : block) {
        const size_t place = table.find(byte);
        if (place < 15)
            codes.push_back(int(place) + 1);
        else if (place < kTableSize)
            codes.insert(codes.end(), {0, int(place) - 14});
        else
            codes.insert(codes.end(), {0, 0, uint8_t(byte) >> 4, byte & 15});
    }
    codes.push_back(0); // fills an odd half byte
    std::string coded;
    for (size_t i = 0; i + 1 < codes.size(); i += 2) coded += char(codes[i] << 4 | codes[i + 1]);
    return coded;
}

// What stands in the file for one read request.
inline std::string Packed(const std::string& plain, bool hasSpareByte) {
    std::vector<std::string> blocks;
    for (size_t at = 0; at < plain.size(); at += kChunkSize)
        blocks.push_back(CheckedBlock(plain.substr(at, kChunkSize), hasSpareByte));
    const std::string table = plain.size() >= kLeastSizeWithTable ? FrequentBytes(blocks) : "";
    std::string packed = table;
    for (const std::string& block : blocks) {
        std::string body = block;
        if (!table.empty()) {
            const std::string coded = HalfByteCoded(block, table);
            body = char(block.size()) + (coded.size() < block.size() ? coded : block);
        }
        packed += char(body.size()) + body;
    }
    return packed;
}
} // namespace proof
