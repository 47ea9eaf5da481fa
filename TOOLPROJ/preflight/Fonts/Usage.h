#pragma once

#include "Core/API/ZVTOOL.h"

#include <string>
#include <vector>

struct MissingFont {
    int16_t number; // in the document's list
    std::string name;
    bool isDoubleByte;
};
// Those that the document uses, in the order of their names.
std::vector<MissingFont> CollectMissingFonts();

// Null for a number that the document's list doesn't have.
DocumentFont* FontEntry(int32_t number);
