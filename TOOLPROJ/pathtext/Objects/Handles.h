// The three handles at the anchor of a selected path text, and stretching it by those of its frame.
#pragma once

#include "Core/API/Types.h"

namespace pathtext {

void DrawPathTextHandles(ObjectRef object);

// The code of the handle under a point of the page, -1 for none.
int16_t HitTestPathTextHandles(ObjectRef object, ZVFixedPoint point);
void TrackPathTextHandle(ObjectRef object, int16_t handle);

// Scales the letters as the object's frame must change to become the rectangle.
void FitTextToRect(ObjectRef object, const FixedRect& rect);

} // namespace pathtext
