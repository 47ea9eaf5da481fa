// What a clip leaves of an object.
#pragma once

#include "TOOLPROJ/connectors/Solver/LinkedObject.h"

namespace connectors {

Anchors AnchorsOf(const LinkedObject& object); // on the page
FixedRect BoundsOf(const Anchors& anchors);

// Nothing when all of it is seen. `shape` is the object without regard to its clip.
std::optional<SeenPart> SeenPartOf(ObjectRef object, const LinkedObject& shape);

} // namespace connectors
