// What the texts of a drawing write in codes: %%d is a degree sign.
#pragma once

#include <string>

// The marks for underlining, %%u, stay.
std::u16string DecodeDxfText(const std::string& text);
