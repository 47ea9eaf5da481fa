// The palette's ramp, on which the user selects, moves, adds and removes stops.
#pragma once

#include "Core/API/ZVTOOL.h"

void HandleRamp(uint32_t message, void* data);
