#pragma once

#include "Core/API/Types.h"

// What the lines of all that lies in the selected object have in common, for who shows one part of them
// (kLineStyle...). None when they differ in that part, or some have no line. The caller gets a reference.
AttributeRef CommonLineStyle(int16_t part);
