// Attributes of objects: pens, fills, colours, arrowheads, hatches.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Types.h"

struct AttributeProcs {};

struct AttributeGlobals {};
