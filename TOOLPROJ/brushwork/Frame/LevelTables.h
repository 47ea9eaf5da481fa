// Tables that give each level of a plane another one.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <initializer_list>

using LevelTable = std::array<uint8_t, 256>;

constexpr LevelTable TableOf(auto formula) {
    LevelTable table{};
    for (int32_t level = 0; level < 256; ++level)
        table[size_t(level)] = uint8_t(std::clamp<int32_t>(formula(level), 0, 255));
    return table;
}

// Some entries lie beside their formula.
constexpr LevelTable Adjusted(LevelTable table, int32_t by, std::initializer_list<uint8_t> levels) {
    for (const uint8_t level : levels) table[level] = uint8_t(table[level] + by);
    return table;
}
