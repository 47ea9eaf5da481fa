// Paths that the owner of an object's tool data distorts; see Core/API/ToolData.h.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

// Maps the undistorted points of the object and its members through its present tool data.
void Distort(Object& object);

// The points stay as they are shown.
void ForgetUndistortedPoints(Object& object);

void BuildDistortion();
