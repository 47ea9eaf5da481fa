#include "Platform/Windows/User/Painting.h"

#include <algorithm>

BOOL SetRect(RECT* rectangle, int left, int top, int right, int bottom) {
    *rectangle = {left, top, right, bottom};
    return TRUE;
}

BOOL IsRectEmpty(const RECT* rectangle) {
    return rectangle->left >= rectangle->right || rectangle->top >= rectangle->bottom;
}

BOOL EqualRect(const RECT* first, const RECT* second) {
    return first->left == second->left && first->top == second->top && first->right == second->right &&
           first->bottom == second->bottom;
}

BOOL PtInRect(const RECT* rectangle, POINT point) {
    return point.x >= rectangle->left && point.x < rectangle->right && point.y >= rectangle->top &&
           point.y < rectangle->bottom;
}

BOOL OffsetRect(RECT* rectangle, int dx, int dy) {
    return SetRect(rectangle, rectangle->left + dx, rectangle->top + dy, rectangle->right + dx,
                   rectangle->bottom + dy);
}

BOOL InflateRect(RECT* rectangle, int dx, int dy) {
    return SetRect(rectangle, rectangle->left - dx, rectangle->top - dy, rectangle->right + dx,
                   rectangle->bottom + dy);
}

BOOL IntersectRect(RECT* result, const RECT* first, const RECT* second) {
    *result = {std::max(first->left, second->left), std::max(first->top, second->top),
               std::min(first->right, second->right), std::min(first->bottom, second->bottom)};
    if (IsRectEmpty(result)) *result = {};
    return !IsRectEmpty(result);
}

BOOL UnionRect(RECT* result, const RECT* first, const RECT* second) {
    if (IsRectEmpty(first))
        *result = *second;
    else if (IsRectEmpty(second))
        *result = *first;
    else
        *result = {std::min(first->left, second->left), std::min(first->top, second->top),
                   std::max(first->right, second->right), std::max(first->bottom, second->bottom)};
    if (IsRectEmpty(result)) *result = {};
    return !IsRectEmpty(result);
}
