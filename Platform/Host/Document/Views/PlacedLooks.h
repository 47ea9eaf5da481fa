// How objects look whose owners write PostScript for them: a page that is printed so may need pictures of
// them too, where something transparent lies above.
#pragma once

#include "Core/API/Objects.h"
#include "Platform/Host/Document/Views/Images.h"

#include <functional>
#include <vector>

struct PlacedLook {
    FixedRect area; // of the page
    RgbImage image;
};

// While a page is printed.
struct PlacedLooks {
    std::vector<ObjectRef> objects;                   // whose owners write them
    std::function<const PlacedLook*(ObjectRef)> find; // null for those that have none
};
