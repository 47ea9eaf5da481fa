#pragma once

#include "Platform/Windows/Types.h"

// The Windows error for an errno value.
DWORD ErrorFor(int number);
