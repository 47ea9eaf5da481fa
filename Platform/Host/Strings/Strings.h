// The parts that BuildStrings puts together.
#pragma once

#include "Core/API/Strings.h"

#include <string_view>

void BuildNumberTexts(StringProcs& procs);
void BuildDoubleByte(StringProcs& procs);

// Writes a length-prefixed string, cut to 255 characters.
void StoreString(std::string_view text, uint8_t* string);
