// GraphicsMagick takes interlaced GIF frames of two to four rows for damaged, since they have empty passes.
// It is given a file in which they aren't marked as interlaced.
#pragma once

#include "Platform/Imaging/Formats.h"

#include <set>
#include <vector>

struct LowGifFrames {
    explicit LowGifFrames(FileBytes file);

    int32_t count = 0;                // of all frames that are whole
    std::vector<uint8_t> changedFile; // empty when it has no such frame
    std::set<int32_t> outOfOrder;     // frames, from 1, whose second and third rows have changed places
};
