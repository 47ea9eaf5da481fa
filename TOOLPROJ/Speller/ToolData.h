#pragma once

#include "Core/API/ZVTOOL.h"

// The module's private data, which the host keeps.
struct SpellerToolData {
    SortedArrayRef replacementList; // 0 for none
    uint8_t suitePublished;
};
static_assert(sizeof(SpellerToolData) == 8);

SpellerToolData& GetSpellerToolData();
