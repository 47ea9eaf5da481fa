// Takes apart a file of the one form that the module writes. What lies outside its section throws.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

namespace proof {
struct Piece {
    std::string bytes;

    int Byte(size_t at) const { return uint8_t(bytes.at(at)); }
    int Short(size_t at) const { return int16_t(Byte(at) | Byte(at + 1) << 8); }
    int Long(size_t at) const { return Short(at + 2) * 65536 + uint16_t(Short(at)); }
    uint32_t Color(size_t at) const {
        return uint32_t(Byte(at + 1) << 16 | Byte(at + 3) << 8 | Byte(at + 5));
    }
    std::string Counted(size_t at) const { return Cut(at + 1, Byte(at)).bytes; }
    std::vector<int> Shorts(size_t at, size_t count) const {
        std::vector<int> values(count);
        for (size_t i = 0; i < count; ++i) values[i] = Short(at + 2 * i);
        return values;
    }
    Piece Cut(size_t at, int size) const {
        if (size < 0 || at + size_t(size) > bytes.size()) throw std::out_of_range("The bytes end too early.");
        return {bytes.substr(at, size_t(size))};
    }
};

struct ParsedFile {
    explicit ParsedFile(const Piece& file) {
        size_t at = 0;
        const auto take = [&](int size) {
            Piece piece = file.Cut(at, size);
            at += size_t(size);
            return piece;
        };
        header = take(56);
        take(128);
        document = take(2100);
        take(48);
        table = take(header.Long(0));
        const Piece index = take(header.Long(4));
        for (size_t i = 0; i < size_t(document.Long(0)); ++i) blocks.push_back(take(index.Long(16 * i + 8)));
        const Piece layerTable = take(header.Long(8));
        for (size_t i = 0; i < size_t(document.Short(208)); ++i) {
            const Piece& layer = layers.emplace_back(layerTable.Cut(42 * i, 42));
            lists.push_back(take(layer.Long(0)).Shorts(2, size_t(layer.Short(4) - 1)));
        }
        take(header.Long(12));
        patterns = take(8 * document.Short(112));
        take(1536 + 96 + 486);
        defaultDashes = take(350);
        const Piece sizes = take(40);
        for (size_t i = 0; i < 6; ++i) tables.push_back(take(sizes.Long(4 * i)));
        rest = file.bytes.substr(at);
    }

    Piece Record(int number) const { return table.Cut(size_t(number / 762 * 65536 + number % 762 * 86), 86); }
    Piece DataOf(const Piece& record) const {
        return blocks.at(size_t(record.Short(20))).Cut(uint16_t(record.Short(18)), record.Long(22));
    }

    // The first record of a type whose bounds begin at a point.
    Piece Find(int type, int left, int top) const {
        for (int number = 3; number < document.Short(170); ++number)
            if (Piece record = Record(number);
                record.Byte(8) == type && record.Shorts(0, 2) == std::vector{left, top})
                return record;
        throw std::out_of_range("No record of type " + std::to_string(type) + " at " + std::to_string(left) +
                                ',' + std::to_string(top) + '.');
    }

    Piece header, document, table, patterns, defaultDashes;
    std::vector<Piece> blocks, layers, tables;
    std::vector<std::vector<int>> lists;
    std::string rest;
};
} // namespace proof
