// The palette shows the gradient that the user is working with: that of the selection, or the host's current
// fill or pen.
#pragma once

#include "Core/API/ZVTOOL.h"

Status StartFollowing();
void StopFollowing();

void FollowSelectionGradient();
// The same when that gradient is another one now. Else what is edited in the palette stays.
void FollowChangedGradient();
