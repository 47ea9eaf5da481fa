#include "TOOLPROJ/kits/tools/Rectangles.h"

#include "Core/API/ZVTOOL.h"

void MoveRectTo(ShortRect* rect, int16_t left, int16_t top) {
    *rect = {top, left, int16_t(top + rect->bottom - rect->top), int16_t(left + rect->right - rect->left)};
}

FixedRect* ScaleRectSize(FixedRect* rect, Fixed widthFactor, Fixed heightFactor) {
    rect->right = rect->left + host->MultiplyFixed(rect->right - rect->left, widthFactor);
    rect->bottom = rect->top + host->MultiplyFixed(rect->bottom - rect->top, heightFactor);
    return rect;
}

void MakeRectFromPoints(ShortRect rect, RECT* result) {
    *result = {rect.left, rect.top, rect.right, rect.bottom};
}
