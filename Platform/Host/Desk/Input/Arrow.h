// The arrow: it selects, moves and resizes objects, and opens them for editing.
#pragma once

#include "Core/API/Tools.h"

// Follows the whole drag.
void PressArrow(const ToolPointer& pointer);

// A double click: on a text, an image, a path or what a module owns.
void OpenForEditing(ToolPointer pointer);
