// The drag that draws the knife's path.
#pragma once

#include "TOOLPROJ/Knife/Engine/PathEngine.h"

namespace knife {

struct Stroke {
    BezierPathSet path; // without a sub-path after a mere click
    FixedRect bounds{}; // of the samples, not of the curve through them
};

// Follows the mouse until the button is released.
Status TrackKnifeStroke(ShortPoint viewPoint, Stroke& stroke);

} // namespace knife
