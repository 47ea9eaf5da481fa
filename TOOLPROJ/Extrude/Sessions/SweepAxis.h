// The axis about which a profile is turned, while the user places it.
#pragma once

#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Geometry/ViewTransforms.h"

namespace extrude {
struct SweepAxis {
    Area profile;
    bool isVertical;
    double place; // its x, or its y

    // Distances count from the profile's centre, in halves of its width or height.
    static SweepAxis At(const Area& profile, bool isVertical, double distance);
    double Distance() const;

    // A little longer than the profile.
    Area Line() const;
    // Beside the profile the axis stands upright, above and below it it lies; it never cuts the profile.
    void Follow(ScreenPoint pointer);

    // The profile with its mirror image, and the size in whole points of a solid that fills it.
    Area Whole() const;
    Vec3 SolidSize() const;
};
} // namespace extrude
