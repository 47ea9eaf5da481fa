// What the texts of a drawing write in codes: %%d is a degree sign.
#pragma once

#include <string>

// In the machine's code page. The marks for underlining, %%u, stay.
std::string DecodeDxfText(const std::string& text);
