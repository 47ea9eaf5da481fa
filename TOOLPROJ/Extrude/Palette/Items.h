// What the user does with the palette's items.
#pragma once

#include <cstdint>

// False for an item that means nothing by itself.
bool TakeItemHit(int32_t item);

void SetPaletteExpanded(bool isExpanded);
