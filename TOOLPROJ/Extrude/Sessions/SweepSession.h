// Before a profile is turned, it is shown mirrored about an axis that the user can drag.
#pragma once

#include "TOOLPROJ/Extrude/Record/Parameters.h"

namespace extrude {
// The session owns the source from here on: a plain copy of the selected object, which lies nowhere.
Status StartSweepSession(ObjectRef source, const RevolutionParameters& revolution, const Matrix4& orientation,
                         ObjectRef selected, ListenerRef* session);
// Makes the start a change whose undo ends the session.
Status RegisterSweepUndo(ListenerRef session);
// The solid takes the place of the selected object and is edited.
void FinishSweep(ListenerRef session);
} // namespace extrude
