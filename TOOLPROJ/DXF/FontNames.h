// The names by which drawings know fonts.
#pragma once

#include <cstdint>
#include <string>

// The text style that the writer makes for a font: the first capitals of its name, which is a counted text.
std::string MakeDxfStyleKey(const uint8_t* fontName);
