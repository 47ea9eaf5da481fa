// What a browser is told of the font that the view draws with.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The value of font-family, such as 'Times New Roman', serif; in the system's code page.
std::string FontFamilyText();

// What the characters of a text stand for in the font, in the form of the page.
std::string EncodeTextInFont(std::string_view characters);

// How much higher than the host a browser shows the letters, in pixels: most browsers go by the heights that
// a font has for Macintoshes. In lines of their own height they also put half of the font's gap above them.
int32_t RaisedByBrowser(bool hasOwnLineHeight);
