// What the texts of a drawing say in codes: %%d is a degree sign.
#pragma once

#include <string>

// Horizontal, group 72.
enum DxfJustification { kTextLeft, kTextCentre, kTextRight, kTextAligned, kTextMiddle, kTextFit };

// The marks for underlining, %%u, stay.
std::u16string DecodeDxfText(const std::string& text);
