// The palette's two pictures: of the style, and of a ring in the present light, with a handle for that.
#pragma once

#include "Core/API/Dialogs.h"

namespace extrude {
void DrawStylePicture(const DialogDrawing& item);
void DrawLightingPreview(const DialogDrawing& item);

void PointAtLight(const DialogMouse& mouse);
void PressLight(const DialogMouse& mouse);
} // namespace extrude
