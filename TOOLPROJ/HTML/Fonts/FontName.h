// What a browser is told of the font that the view draws with.
#pragma once

#include <string>
#include <string_view>

// The value of font-family, such as 'Times New Roman', serif; in the system's code page.
std::string FontFamilyText();

// What the characters of a text stand for in the font, in the form of the page.
std::string EncodeTextInFont(std::string_view characters);
