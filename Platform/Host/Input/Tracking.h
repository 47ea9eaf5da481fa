// The part of BuildInput for drags in the view.
#pragma once

#include "Core/API/Input.h"

void BuildTracking(InputProcs& procs);
