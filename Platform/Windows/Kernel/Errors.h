#pragma once

#include "Platform/Windows/Types.h"

namespace kernel {

// The Windows error for an errno value.
DWORD ErrorFor(int number);

} // namespace kernel
