// What a stroke makes of an outline.
#pragma once

#include "TOOLPROJ/Knife/Engine/PathEngine.h"

namespace knife {

struct Cut {
    EngineCode code = kEngineDone;
    std::vector<BezierPathSet> pieces{}; // none when the stroke misses the outline, or the engine fails
    int attempts = 1;                    // more when the engine gave up, and the stroke was moved a little
};

bool HasOpenSubPath(const BezierPathSet& path);
// With straight lines where fills have them.
BezierPathSet ClosedUp(const BezierPathSet& path);

// The ids of the two paths don't matter.
Cut CutOutline(BezierPathSet outline, BezierPathSet stroke);

} // namespace knife
