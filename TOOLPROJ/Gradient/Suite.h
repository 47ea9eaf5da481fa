// The gradient suite, as other modules acquire it.
#pragma once

#include "Core/API/ZVTOOL.h"

Status AddGradientSuite();

// Who holds the suite while the host has suites unloaded gets operations that fail.
void StubGradientSuite();
void RestoreGradientSuite();
