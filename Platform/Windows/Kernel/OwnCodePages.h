// Code pages beside those of Windows. In its Vietnamese one most letters are two characters, a letter and an
// accent, which fonts draw over each other; in ours each is one, so it has one glyph, also in the files that
// are written. The other one has letters, small digits and currencies that no code page of Windows has.
// Fields, which hold one code page at a time, have a Vietnamese one for phrases such as "phố bé".
#pragma once

#include <string_view>

constexpr unsigned kVietnameseCodePage = 12580, kFurtherCodePage = 12581, kVietnameseKeysCodePage = 12582;

// The 128 letters from 0x80 on; none of another code page.
std::u16string_view OwnLetters(unsigned codePage);
