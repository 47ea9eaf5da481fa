// The vector gradient tool: drags a new gradient out across the selection, and edits an object's gradient.
#pragma once

#include "TOOLPROJ/Gradient/Records/Gradient.h"

void AddVectorGradientTool();

// At the module's end.
void ReleaseVectorGradientTool();

// Something is selected, and nothing of it is an image or has a shape gradient.
bool CanUseGradientToolOnSelection();

// Whether the object's fill or pen is a gradient that the tool can edit.
bool HasEditableGradient(ObjectRef object);

// Follows a drag and gives the selected objects the palette's gradient along it.
Status DragNewGradient(ZVFixedPoint press);
