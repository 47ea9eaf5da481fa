// What the texts of a drawing say in codes: %%d is a degree sign.
#pragma once

#include <string>

// Horizontal, group 72.
enum DxfJustification { kTextLeft, kTextCentre, kTextRight, kTextAligned, kTextMiddle, kTextFit };

// Flags in group 71.
constexpr int16_t kTextBackward = 2, kTextUpsideDown = 4;

// The marks for underlining, %%u, stay.
std::u16string DecodeDxfText(const std::string& text);
