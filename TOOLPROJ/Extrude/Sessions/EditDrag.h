// Turning a solid, and stretching it by a handle. Points lie on the object, before its matrix.
#pragma once

#include "TOOLPROJ/Extrude/Sessions/EditSession.h"

namespace extrude {
// Null when no handle lies there.
const CubeFace* HitTestEditHandles(ObjectRef object, ZVFixedPoint point);

// Until the button is released; false when nothing changed.
bool DragEditObject(EditSessionData& session, ZVFixedPoint press);
} // namespace extrude
