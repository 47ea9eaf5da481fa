// Documents, their pages, size, properties, grids and guides.
#pragma once

#include "Core/API/Types.h"

struct DocumentProcs {};

struct DocumentGlobals {};
