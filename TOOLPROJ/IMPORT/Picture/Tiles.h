// Fills that repeat an object. Other makers' modules draw them, so there are none unless those are loaded.
#pragma once

#include "TOOLPROJ/IMPORT/Picture/Picture.h"

namespace import {

struct TileFill {
    OwnerCode owner = 0;         // 0 when there is no tile
    std::vector<uint8_t> record; // a TileFillRecord and its object
};

// For the picture's pattern index: of its pixel pattern, or of the segment that it stands for.
TileFill MakeTextureTile(const CPicture& picture);
TileFill MakeGeometricTile(const CPicture& picture);

} // namespace import
