// Streams of bytes, and byte order.
#pragma once

#include "Core/API/Types.h"

struct StreamProcs {};

struct StreamGlobals {};
