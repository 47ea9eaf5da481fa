// The inks of a picture of something transparent. It comes as light, which doesn't tell them all: full
// magenta and yellow with 30 percent of black look like 70, 70 and 30, but print darker, so that one would
// see where the picture ends. What lies below and what lies over it are therefore looked up among the inks
// that were used there, and mixed once more.
#pragma once

#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Output/PostScript/Output.h"

#include <array>

struct KnownInks {
    std::array<int32_t, 3> light; // what they look like
    std::array<int32_t, 4> inks;
};

class InkBlend {
public:
    // The picture's place in the view's pixels.
    InkBlend(PostScriptOutput& output, const PixelRect& place);

    // Four inks for each three colours of a row; none when nobody knows what the picture was made of. The
    // output keeps them for the next picture there.
    std::vector<uint8_t> Row(const std::vector<uint8_t>& colors, int32_t row) const;

private:
    PostScriptOutput& output;
    const PixelRect place;
    const LaidOver* const picture;
    std::vector<KnownInks> below, own; // of what is transparent
};
