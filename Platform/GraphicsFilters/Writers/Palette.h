// A picture in as many colours as a palette holds.
#pragma once

#include "Platform/GraphicsFilters/Support/Writing/Device.h"

namespace filters::writing {

struct IndexedPicture {
    std::vector<std::array<uint8_t, 3>> palette; // at most 256
    std::string indices;                         // a byte for each pixel
};

IndexedPicture ToIndexed(const Picture& picture);

} // namespace filters::writing
