// What of a colour the plate that is printed gets.
#pragma once

#include "Core/API/Drawing.h"

#include <cstddef>

inline bool IsSpotPlate(const ViewSettings& settings) {
    return settings.plateColor.flags & kColorSpot;
}

// The ink of the process plate.
inline size_t InkOfPlate(const ViewSettings& settings) {
    const uint16_t* const plate = settings.plateColor.components;
    return plate[0] ? 0 : plate[1] ? 1 : plate[2] ? 2 : 3;
}

// How much a colour has of it, from 0 to 1.
inline double ShareOfPlate(const CMYKColor& inks, const ViewSettings& settings) {
    if (IsSpotPlate(settings)) return 0;
    const uint16_t shares[] = {inks.cyan, inks.magenta, inks.yellow, inks.black};
    return shares[InkOfPlate(settings)] / 65535.0;
}
