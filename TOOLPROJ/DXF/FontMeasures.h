// The sizes of a font's letters, for texts whose height a drawing gives by their capitals.
#pragma once

#include <cstdint>

// Parts of the size.
struct FontMeasures {
    double ascent, descent, internalLeading, externalLeading;
    bool hasFamily;

    double CapitalHeight() const;
};

FontMeasures MeasureFont(int16_t font);
