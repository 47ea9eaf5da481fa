#include "Platform/Host/Ground/Mathematics/Arithmetic.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"

void OffsetFixedRect(FixedRect* rect, Fixed horizontal, Fixed vertical) {
    *rect = {Add(rect->top, vertical), Add(rect->left, horizontal), Add(rect->bottom, vertical),
             Add(rect->right, horizontal)};
}

namespace {
void InsetFixedRect(FixedRect* rect, Fixed horizontal, Fixed vertical) {
    *rect = {Add(rect->top, vertical), Add(rect->left, horizontal),
             Saturate(int64_t(rect->bottom) - vertical), Saturate(int64_t(rect->right) - horizontal)};
}

template <class Rect> void Unite(const Rect* first, const Rect* second, Rect* result) {
    *result = {std::min(first->top, second->top), std::min(first->left, second->left),
               std::max(first->bottom, second->bottom), std::max(first->right, second->right)};
}
} // namespace

void ExtendRectToPoint(const ZVFixedPoint* point, FixedRect* rect) {
    const FixedRect there{point->v, point->h, point->v, point->h};
    Unite(rect, &there, rect);
}

static void CenteredSquare(const ZVFixedPoint* centre, Fixed radius, FixedRect* square) {
    *square = {centre->v, centre->h, centre->v, centre->h};
    InsetFixedRect(square, Saturate(-int64_t(radius)), Saturate(-int64_t(radius)));
}

bool RectsIntersect(const FixedRect* first, const FixedRect* second) {
    return first->left <= second->right && second->left <= first->right && first->top <= second->bottom &&
           second->top <= first->bottom;
}

bool PointInFixedRect(const ZVFixedPoint* point, const FixedRect* rect) {
    return point->h >= rect->left && point->h <= rect->right && point->v >= rect->top &&
           point->v <= rect->bottom;
}

static void GetRectCenter(const FixedRect* rect, ZVFixedPoint* centre) {
    *centre = {Middle(rect->top, rect->bottom), Middle(rect->left, rect->right)};
}

static void CenterRect(FixedRect* rect, const FixedRect* around) {
    const int64_t width = int64_t(rect->right) - rect->left, height = int64_t(rect->bottom) - rect->top;
    const int64_t left = ((int64_t(around->right) - around->left - width) >> 1) + around->left;
    const int64_t top = ((int64_t(around->bottom) - around->top - height) >> 1) + around->top;
    *rect = {Saturate(top), Saturate(left), Saturate(top + height), Saturate(left + width)};
}

void PointsToFixedRect(const ZVFixedPoint* first, const ZVFixedPoint* second, FixedRect* rect) {
    *rect = {first->v, first->h, first->v, first->h};
    ExtendRectToPoint(second, rect);
}

static void OffsetRectangle(ShortRect* rect, int16_t horizontal, int16_t vertical) {
    const auto add = [](int first, int second) {
        return int16_t(std::clamp(first + second, INT16_MIN, INT16_MAX));
    };
    *rect = {add(rect->top, vertical), add(rect->left, horizontal), add(rect->bottom, vertical),
             add(rect->right, horizontal)};
}

bool PointInRect(ShortPoint point, const ShortRect* rect) {
    return point.h >= rect->left && point.h < rect->right && point.v >= rect->top && point.v < rect->bottom;
}

static void RectCenterPoint(const ShortRect* rect, ShortPoint* centre) {
    *centre = {int16_t((rect->top + rect->bottom) / 2), int16_t((rect->left + rect->right) / 2)};
}

static void RectToFixedRect(const ShortRect* rect, FixedRect* result) {
    *result = {rect->top * kFixedOne, rect->left * kFixedOne, rect->bottom * kFixedOne,
               rect->right * kFixedOne};
}

void FixedRectToRect(const FixedRect* rect, ShortRect* result) {
    *result = {RoundFixed(rect->top), RoundFixed(rect->left), RoundFixed(rect->bottom),
               RoundFixed(rect->right)};
}

static void RectToWindowsRect(const ShortRect* rect, RECT* result) {
    *result = {rect->left, rect->top, rect->right, rect->bottom};
}

void WindowsRectToRect(const RECT* rect, ShortRect* result) {
    const auto toShort = [](LONG value) { return int16_t(std::clamp<LONG>(value, INT16_MIN, INT16_MAX)); };
    *result = {toShort(rect->top), toShort(rect->left), toShort(rect->bottom), toShort(rect->right)};
}

static void MakeFixedRect(const RECT* rect, FixedRect* result) {
    *result = {IntToFixed(rect->top), IntToFixed(rect->left), IntToFixed(rect->bottom),
               IntToFixed(rect->right)};
}

static void SplitFixedRect(const FixedRect* rect, ShortRect* whole, uint16_t fractions[4]) {
    *whole = {int16_t(rect->top >> 16), int16_t(rect->left >> 16), int16_t(rect->bottom >> 16),
              int16_t(rect->right >> 16)};
    fractions[0] = uint16_t(rect->top);
    fractions[1] = uint16_t(rect->left);
    fractions[2] = uint16_t(rect->bottom);
    fractions[3] = uint16_t(rect->right);
}

void BuildRectangles(MathematicsProcs& procs) {
    procs.OffsetFixedRect = OffsetFixedRect;
    procs.InsetFixedRect = InsetFixedRect;
    procs.UnionFixedRect = Unite<FixedRect>;
    procs.ExtendRectToPoint = ExtendRectToPoint;
    procs.CenteredSquare = CenteredSquare;
    procs.RectsIntersect = RectsIntersect;
    procs.PointInFixedRect = PointInFixedRect;
    procs.GetRectCenter = GetRectCenter;
    procs.CenterRect = CenterRect;
    procs.PointsToFixedRect = PointsToFixedRect;
    procs.OffsetRectangle = OffsetRectangle;
    procs.PointInRect = PointInRect;
    procs.RectCenterPoint = RectCenterPoint;
    procs.RectToFixedRect = RectToFixedRect;
    procs.FixedRectToRect = FixedRectToRect;
    procs.RectToWindowsRect = RectToWindowsRect;
    procs.WindowsRectToRect = WindowsRectToRect;
    procs.MakeFixedRect = MakeFixedRect;
    procs.SplitFixedRect = SplitFixedRect;
}
