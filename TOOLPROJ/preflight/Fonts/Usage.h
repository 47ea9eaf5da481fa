#pragma once

#include "Core/API/ZVTOOL.h"

#include <string>
#include <vector>

// A face, with all of its character sets that the document uses.
struct MissingFont {
    std::vector<int16_t> numbers; // in the document's list
    std::string name;
    bool isDoubleByte;
};
// Those that the document uses, in the order of their names.
std::vector<MissingFont> CollectMissingFonts();

// Null for a number that the document's list doesn't have.
DocumentFont* FontEntry(int32_t number);
