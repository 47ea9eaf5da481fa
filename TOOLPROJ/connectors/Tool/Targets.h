// What the end of a smart line takes hold of under the pointer.
#pragma once

#include "TOOLPROJ/connectors/Module.h"

namespace connectors {

// On the current layer, other than the line itself; 0 for none. Other objects come before smart lines. The
// anchor stays as it was when nothing is near.
ObjectRef FindAttachTarget(ObjectRef line, ZVFixedPoint point, ConnectorAnchor& anchor);

} // namespace connectors
