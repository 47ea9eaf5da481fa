#pragma once

#include "Core/API/PixelMap.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

inline int32_t RectHeight(const PixelRect& rect) {
    return rect.bottom - rect.top;
}
inline int32_t RectWidth(const PixelRect& rect) {
    return rect.right - rect.left;
}

// Keeps its size.
void MoveRectTo(ShortRect* rect, int16_t left, int16_t top);
FixedRect* ScaleRectSize(FixedRect* rect, Fixed widthFactor, Fixed heightFactor);
void MakeRectFromPoints(ShortRect rect, RECT* result);
