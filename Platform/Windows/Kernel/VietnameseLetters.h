// A code page of our own. In 1258 most Vietnamese letters are two characters, a letter and an accent, which
// fonts draw over each other. Here each is one, so it has one glyph, also in the files that are written.
#pragma once

constexpr unsigned kVietnameseCodePage = 12580;

// A question mark when the code page doesn't have it.
char VietnameseCharacter(char16_t letter);
char16_t VietnameseLetter(char character);
