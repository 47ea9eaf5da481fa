// Memory for the pixels of tiles, out of large pages: images are written faster where the system has less to
// map.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// Contents undefined. May be called and let go on any thread.
std::shared_ptr<uint8_t[]> NewTilePixels(size_t size);
