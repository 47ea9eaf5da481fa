// Palette windows.
#pragma once

#include "Core/API/Types.h"

struct PaletteProcs {};

struct PaletteGlobals {};
