// Bitmaps from resources.
#pragma once

#include "Platform/Windows/User.h"

#include <span>

namespace user {

// A bitmap with the picture of a resource in device-independent form, in which some colours are replaced; the
// caller deletes it. A picture in black and white only becomes a monochrome bitmap. 0 when the data is
// damaged.
HBITMAP MakeBitmap(std::span<const std::byte> dib, std::span<const COLORMAP> map = {});

// A monochrome bitmap with 1 for each pixel of the colour, which becomes black in the picture.
HBITMAP TakeMask(HBITMAP picture, COLORREF transparent);

} // namespace user
