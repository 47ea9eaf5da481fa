// Horizontal and vertical text, on double-byte systems.
#pragma once

#include "Core/API/Types.h"

bool IsVerticalText(ObjectRef object);

// Of the texts in an object: 1 when all are vertical, kMixed when some are, else 0.
uint8_t CountTextOrientations(ObjectRef object);

// Part of the open change.
void OrientSelectedTexts(bool isVertical);
