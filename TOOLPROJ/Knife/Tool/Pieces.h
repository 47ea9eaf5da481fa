// Cutting one object.
#pragma once

#include "TOOLPROJ/Knife/Engine/PathEngine.h"

namespace knife {

// Puts the pieces of a shape in its place; one that the stroke misses stays as it is. The status may be an
// EngineCode. After a failure the caller's change has to be taken back.
Status CutPathObject(ObjectRef object, const BezierPathSet& stroke, bool& wasCut);

} // namespace knife
