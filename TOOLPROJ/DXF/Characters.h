// The characters of files that come from other systems.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The code page of a drawing, from its version and the name that it gives: "AC1015" and "dos850". Files of
// later versions are always UTF-8. 0 for unknown ones, whose characters are taken as they are.
uint32_t DxfCodePage(std::string_view version, std::string_view name);

// In the machine's own code page; what that doesn't have becomes a question mark.
std::string FromCodePage(std::string_view text, uint32_t codePage);
char FromUnicode(char16_t character);
