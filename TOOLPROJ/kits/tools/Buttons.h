// Buttons with a bitmap of the module's resources.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// The caller deletes it; 0 when it can't be had. Embossed, what isn't of the button face's colour lies over
// the palette's background and casts a light edge down to the right.
HBITMAP LoadButtonFaceBitmap(HINSTANCE module, int16_t bitmap, bool emboss);

// In the rectangle's size, or in its own and embossed.
void BlitResourceBitmap(HDC context, const ShortRect* rect, int16_t bitmap, DWORD operation, bool fitsRect);

enum BitmapButtonState : int32_t { kButtonHidden, kButtonFlat, kButtonRaised, kButtonPressed };
void DrawBitmapButton(HDC context, ShortRect rect, int16_t bitmap, BitmapButtonState state,
                      int16_t frameWidth);
