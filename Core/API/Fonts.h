// The font list, font metrics and font data.
#pragma once

#include "Core/API/Types.h"

struct FontProcs {};

struct FontGlobals {};
