// The names by which drawings know fonts.
#pragma once

#include <string>

// The text style that the writer makes for a font: the first capitals of its name.
std::string MakeDxfStyleKey(const std::string& fontName);
