// The parts that BuildStrings puts together.
#pragma once

#include "Core/API/Strings.h"

#include <optional>
#include <string>
#include <string_view>

// Operations that modules get too: Core/API/Strings.h tells what they do.
int16_t GetScriptByteType(const char* text, int32_t offset, int16_t script);

void BuildNumberTexts(StringProcs& procs);
void BuildDoubleByte(StringProcs& procs);

// Numbers as the user writes them, with HostGlobals.decimalSeparator. A number that is read may have a point
// or a comma, and stands at the start of the text, after blanks; exponents and words such as "inf" are none.
std::string WriteNumber(double value, int decimals);
std::optional<double> ReadNumber(const std::string& text);

// Writes a length-prefixed string, cut to 255 characters.
void StoreString(std::string_view text, uint8_t* string);
