// Telling the host of the module's formats, their menu commands and those whose images can stay in their
// files.
#pragma once

#include "Core/API/Types.h"

// The first failure ends it.
Status RegisterFormats();
