// The host's polygon tool. Each click, or each pair of numbers typed into the object specification palette,
// adds a point. The first point again closes the polygon; a double click, Escape or another tool ends it.
#pragma once

#include "Core/API/Tools.h"

constexpr OwnerCode kPolygonTool = FourCC("BEZI");

uint8_t TakePolygonToolEvent(ListenerRef tool, void* auxData, uint32_t message, void* params);
