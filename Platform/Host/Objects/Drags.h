// Moving and resizing an object, or the selection, while the owners of its links follow.
#pragma once

#include "Core/API/Types.h"

#include <functional>

// Sets where the placed bounds go now. False when that is where they end.
using DragStep = std::function<bool(FixedRect& target)>;

void MoveByDrag(ObjectRef object, const DragStep& step);
void ResizeByDrag(ObjectRef object, const DragStep& step);
