// A page can be drawn by its inks instead of as it looks: once the three coloured ones, cyan as the lack of
// red and so on, and once black as a grey. What is transparent is so mixed ink by ink. Its look doesn't tell
// them: black may stand alone or with others, and a picture would be seen to end between shapes of the same
// inks.
#pragma once

#include <cstdint>

enum class DrawnInks : uint8_t {
    None,
    Colored,
    Black,
    Light // no ink: black where colours of light lie, and white elsewhere
};

// Among those that were drawn so.
struct DrawnColors {
    bool hasInks = false, hasLight = false;
    bool hasGreys = false; // of light, which may do as inks
};
