// Goes through the objects that a stroke may cut, inside an open change. The first failure ends the walk.
// Each reason for leaving objects alone is told once.
#pragma once

#include "TOOLPROJ/Knife/Tool/Stroke.h"

namespace knife {

Status CutLayerObjects(const Stroke& stroke);
Status CutSelectedObjects(const Stroke& stroke);

} // namespace knife
