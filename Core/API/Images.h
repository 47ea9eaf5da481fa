// Raster images, channels, pixel rows and the run of a filter.
#pragma once

#include "Core/API/Types.h"

struct ImageProcs {};

struct ImageGlobals {};
