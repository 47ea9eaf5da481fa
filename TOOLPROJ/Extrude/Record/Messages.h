// What the host asks the owner of extruded objects.
#pragma once

#include <cstdint>

namespace extrude {
// Answers 0 for messages about anything else.
int32_t ServeObjectMessage(uint32_t message, void* params);
} // namespace extrude
