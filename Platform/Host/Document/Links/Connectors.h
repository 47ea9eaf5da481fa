#pragma once

#include "Core/API/Links.h"

void BuildConnectors(LinkProcs& procs);
