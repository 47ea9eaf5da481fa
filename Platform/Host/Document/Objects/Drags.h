// Moving and resizing an object, or the selection, while the owners of its links follow.
#pragma once

#include "Core/API/Types.h"

#include <functional>

// Gets where the last step took the object, which its links may have corrected, and sets where it goes now:
// for a move its placed bounds, for a resize its frame before the matrix. False when that is where it ends.
using DragStep = std::function<bool(FixedRect& target)>;

void MoveByDrag(ObjectRef object, const DragStep& step);
void ResizeByDrag(ObjectRef object, const DragStep& step);

// As the resize mode of the host's globals: letters grow and shrink with their objects.
constexpr int16_t kScalesContents = 3;
