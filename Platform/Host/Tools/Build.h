// The parts of the Tools domain, which BuildTools puts together.
#pragma once

#include "Core/API/Tools.h"

void BuildSuites(ToolProcs& procs);
