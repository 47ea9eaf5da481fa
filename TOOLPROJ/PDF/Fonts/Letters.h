// The letters behind the codes of a text, and their names in font files.
#pragma once

#include "TOOLPROJ/PDF/Objects/Encodings.h"

using Characters = std::array<char16_t, 256>; // by code
Characters CodesToUnicode(uint8_t charset);

// kNotDefined when it has no usual one.
NameId NameOfLetter(char16_t letter);
