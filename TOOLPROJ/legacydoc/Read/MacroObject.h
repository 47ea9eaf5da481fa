#pragma once

#include "Core/API/Types.h"

constexpr OwnerCode kToolCodeMacros = FourCC("MACO");

// The data of an object that shows a macro. It names the macro by its position in the file, until the macro
// is in the library and its time stamp takes that place.
struct MacroObjectData {
    int32_t version = 2;
    int32_t unused4[17] = {};
    int32_t position = 0;
    int32_t restOfStamp[3] = {};
    int32_t unused88 = 0;
};
static_assert(sizeof(MacroObjectData) == 92 && offsetof(MacroObjectData, position) == 72);
