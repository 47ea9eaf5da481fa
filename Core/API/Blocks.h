// Memory: blocks, lockable handles, arrays, moving and comparing bytes.
#pragma once

#include "Core/API/Types.h"

struct BlockProcs {};

struct BlockGlobals {};
