// The mode in which an envelope's outline is shown as an edit path of the host, and its points are dragged.
#pragma once

#include "Core/API/Types.h"

namespace envelope {

// The module variable that holds the edit path while the mode runs.
constexpr int32_t kEditPathVariable = 1;

// Neither records anything for undo.
bool EnterEnvelopeEdit(ObjectRef object);
void ExitEnvelopeEdit();

// After undo has exchanged the object's state, whether it is edited now or not.
void ShowStoredOutline(ObjectRef object);

} // namespace envelope
