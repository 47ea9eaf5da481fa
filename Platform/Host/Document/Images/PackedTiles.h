// The pixels of tiles as document files have them: deflated, on all cores.
#pragma once

#include "Platform/Host/Document/Images/Channel.h"

#include <span>

// Nothing for a tile of one value, and for one that would hardly get smaller.
void PackTile(Channel& channel, int32_t tile, std::vector<uint8_t>& packed);

struct PackedTile {
    int32_t tile;
    std::vector<uint8_t> bytes;
};
// False when any is damaged.
bool UnpackTiles(std::span<const PackedTile> packed, Channel& channel);
