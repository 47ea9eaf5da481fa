// The font of what is typed next, in a text or in lettering.
#pragma once

#include <cstdint>

int16_t TypingFont(); // 0 when nothing is edited
void TypeInFont(int16_t font);
