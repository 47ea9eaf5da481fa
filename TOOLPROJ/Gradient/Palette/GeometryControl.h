// The palette's square that stands for an object's bounds, with the gradient's centre, direction or box.
#pragma once

#include "Core/API/ZVTOOL.h"

void HandleGeometryControl(uint32_t message, void* data);
