// What of a colour the plate that is printed gets.
#pragma once

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Output/PostScript/Output.h"

#include <cstddef>

inline bool IsSpotPlate(const ViewSettings& settings) {
    return settings.plateColor.flags & kColorSpot;
}

// The ink of the process plate.
inline size_t InkOfPlate(const ViewSettings& settings) {
    const uint16_t* const plate = settings.plateColor.components;
    return plate[0] ? 0 : plate[1] ? 1 : plate[2] ? 2 : 3;
}

// Whether a colour is made of the process inks; else it has a plate of its own, or is of light.
inline bool HasProcessInks(const ColorSpec& color, const ViewSettings& settings) {
    const bool hasOwnPlate = settings.outputFlags & kSeparations && color.flags & kColorSpot &&
                             !(settings.outputFlags & kSpotsAsProcess);
    return !hasOwnPlate && GetColorModel(&color) == kColorModelCMYK;
}

// How much a colour has of it, from 0 to 1.
inline double ShareOfPlate(const CMYKColor& inks, const ViewSettings& settings) {
    if (IsSpotPlate(settings)) return 0;
    const uint16_t shares[] = {inks.cyan, inks.magenta, inks.yellow, inks.black};
    return shares[InkOfPlate(settings)] / 65535.0;
}
