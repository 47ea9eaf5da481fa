// How objects look whose owners write PostScript for them: a page that is printed so may need pictures of
// them too, where something transparent lies above.
#pragma once

#include "Core/API/Objects.h"
#include "Platform/Host/Document/Views/Images.h"

#include <functional>

struct PlacedLook {
    FixedRect area; // of the page
    RgbImage image;
};

struct PlacedLooks {
    std::function<const PlacedLook*(ObjectRef)> find; // while a page is printed; null for other objects
};
