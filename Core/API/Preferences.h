// Settings and data that the host stores for a module.
#pragma once

#include "Core/API/Types.h"

struct PreferenceProcs {};

struct PreferenceGlobals {};
