// What the letters of a font tell of it, where neither the file nor the font's name does.
#pragma once

#include "Platform/GraphicsFilters/Support/Faces.h"

namespace filters {

// Letters as a font has them. Lengths are in ems, with y downwards.
struct Specimen {
    Path outline;
    double advance;
};
using Specimens = std::map<char16_t, Specimen>;

// Adds to what is known of the font already.
Faces::Looks LooksOf(const Specimens& letters, Faces::Looks known, Faces& faces);

// Whether the font has capitals in the place of small letters.
bool HasSmallCapitals(const Specimens& letters, const Face& face, Faces& faces);

// How high the letters are beside those of a face.
double HeightBeside(const Specimens& letters, const Face& face, Faces& faces);

} // namespace filters
