// Drawing a text object run by run, through the current view's procedures.
#pragma once

#include "Core/API/Types.h"

struct TextRecord;

// With the object's own fill and outline behind it, or the characters alone. The text that is edited is drawn
// as it is now.
void DrawTextObject(ObjectRef object);
void DrawTextCharactersOf(ObjectRef object);

// With the frame's top left corner at a point of the drawing state's space.
void DrawTextOf(const TextRecord& text, ObjectRef object);
