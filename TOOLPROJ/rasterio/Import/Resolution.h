#pragma once

#include "Core/API/Types.h"

// What an image without a resolution of its own gets: that of the current view.
Fixed ViewResolution();

// Dots an inch, from what a file says, in pixels a metre; the user is asked when it isn't plausible.
// kUserCanceled when he doesn't want to say.
Status ChooseResolution(int32_t horizontalPerMeter, int32_t verticalPerMeter, Fixed& horizontal,
                        Fixed& vertical);
