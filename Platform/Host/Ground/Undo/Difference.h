// Bytes kept as what sets them apart from others that are much like them: successive states of one thing.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class Difference {
public:
    Difference(std::string_view own, std::string_view other);
    std::string Apply(std::string_view other) const; // the own bytes

private:
    // A stretch of the other bytes, and own ones behind it.
    struct Piece {
        size_t from = 0, count = 0;
        std::string own;
    };
    std::vector<Piece> pieces;
};
