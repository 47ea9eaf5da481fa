// What can be extruded.
#pragma once

#include "TOOLPROJ/Extrude/Module.h"

namespace extrude {
// Tells the user why an object can't, and asks before a text loses what it doesn't show.
bool CheckExtrudable(ObjectRef object, int16_t style);

void ShowExtrudeAlert(Text message);
} // namespace extrude
