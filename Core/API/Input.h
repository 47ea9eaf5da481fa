// Mouse, keys, cursors and tracking.
#pragma once

#include "Core/API/Types.h"

struct InputProcs {};

struct InputGlobals {};
