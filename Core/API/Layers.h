// Layers and what lies on them.
#pragma once

#include "Core/API/Types.h"

struct LayerProcs {};

struct LayerGlobals {};
