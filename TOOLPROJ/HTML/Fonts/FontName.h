// What a browser is told of the font that the view draws with.
#pragma once

#include <cstdint>
#include <string>

// The value of font-family, such as 'Times New Roman', serif; in the system's code page.
std::string FontFamilyText();

uint32_t FontCodePage();
