// Where English words may be broken.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

constexpr char kSoftHyphen = '\x1f'; // isn't seen, but there a word may always be broken

// Whether a hyphen may stand behind each letter of a word, with that many letters at least on both sides.
// None when the word has other characters than letters from A to Z.
std::vector<bool> HyphensIn(std::string_view word, int16_t leastBefore, int16_t leastBehind);
