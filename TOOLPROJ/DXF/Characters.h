// Which characters a drawing has.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The code page of a drawing, from its version and the name that it gives: "AC1015" and "dos850". Files of
// later versions are always UTF-8. 0 for unknown ones, whose characters are taken as they are.
uint32_t DxfCodePage(std::string_view version, std::string_view name);

// Letters in the machine's code page; those that it lacks are written as codes, such as \U+0416.
std::string WithLetterCodes(std::u16string_view letters);
