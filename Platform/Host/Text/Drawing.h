// Drawing a text object run by run, through the current view's procedures.
#pragma once

#include "Core/API/Types.h"

struct TextRecord;

// The text that is edited is drawn as it is now.
void DrawTextObject(ObjectRef object);

// With the frame's top left corner at a point of the drawing state's space.
void DrawTextOf(const TextRecord& text, ObjectRef object);
