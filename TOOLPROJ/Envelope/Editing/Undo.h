// The module's entries in the list of changes.
#pragma once

#include "Core/API/Types.h"

#include <functional>

namespace envelope {

void RecordEnterUndo(ObjectRef object);
void RecordExitUndo(ObjectRef object);

// Between the making of the enveloped object and the deletion of the original.
void RecordEnvelopeUndo(ObjectRef object, bool isEdited);

// Does the work, which changes the object's envelope, as one change.
void RecordEditCurveUndo(ObjectRef object, const std::function<void()>& work);

} // namespace envelope
