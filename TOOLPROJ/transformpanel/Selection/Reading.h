// From the selected objects to the palette's values, and their points of rotation.
#pragma once

#include "Core/API/ToolRequests.h"
#include "TOOLPROJ/transformpanel/Module.h"

namespace transform {

// False when nothing is selected.
bool ReadSelection(TransformState& state);

// Forgets the rotation point of a group when other objects are selected than before.
void TrackSelection();

// On the page.
ZVFixedPoint RotationPointOf(ObjectRef object);
void SetRotationPoint(int16_t index, const TransformState& state);

// For other modules; -1 in the modes that have no box.
Status ObjectBoxValues(const ObjectBoxRequest& request);
Status RectBoxValues(const RectBoxRequest& request);

} // namespace transform
