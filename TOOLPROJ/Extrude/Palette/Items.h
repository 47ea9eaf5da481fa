// What the user does with the palette's items.
#pragma once

#include <cstdint>

namespace extrude {
// False for an item that means nothing by itself.
bool TakeItemHit(int32_t item);

void SetPaletteExpanded(bool isExpanded);
} // namespace extrude
