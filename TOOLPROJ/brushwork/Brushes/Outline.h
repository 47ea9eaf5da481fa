// The outline of the brush as the pointer: a cursor when it is small enough, else drawn into the view.
// All of these do nothing unless the user prefers that pointer.
#pragma once

#include "Core/API/PaintSession.h"

// Around each change of the screen during a stroke.
void EraseBrushOutline();
void RedrawBrushOutline();

void ShowOutlineAtMouse(PaintOutlinePoint& request);
void ShowBrushOutlineAt(ZVFixedPoint documentPoint); // when that lies in the image
void EraseOutlineIfDrawn();
void SetOutlineEnabled(bool on);

void ResetOutlineState(); // the view has been drawn anew, without it
void DisposeBrushOutline();
