#include "TOOLPROJ/pixelfx/Frame/Dial.h"

#include <cmath>

Dial::Dial(const ShortRect& bounds) {
    constexpr int32_t kInset = 3;
    radius = (bounds.right - bounds.left - 2 * kInset) / 2;
    center = {int16_t(bounds.top + kInset + radius), int16_t(bounds.left + kInset + radius)};
}

constexpr int32_t kLeast = 7; // keeps the smallest values apart from the centre

POINT Dial::PointOf(int32_t value, int32_t longest, int32_t degrees) const {
    const int32_t length = radius * (value + kLeast) / (longest + kLeast);
    const double angle = degrees * M_PI / 180;
    return {int32_t(center.h + length * std::cos(angle)), int32_t(center.v - length * std::sin(angle))};
}

int32_t Dial::ValueAt(ShortPoint point, int32_t longest) const {
    const double length = std::hypot(point.h - center.h, point.v - center.v);
    return int32_t(std::lround(length * (longest + kLeast) / radius)) - kLeast;
}

DialPen::DialPen(HDC dc, int32_t width, COLORREF color, int32_t stockBrush)
    : dc(dc), pen(CreatePen(PS_SOLID, width, color)), penBefore(SelectObject(dc, pen)),
      brushBefore(SelectObject(dc, GetStockObject(stockBrush))) {}

DialPen::~DialPen() {
    SelectObject(dc, penBefore);
    SelectObject(dc, brushBefore);
    DeleteObject(pen);
}

void DialPen::Circle(POINT center, int32_t radius) const {
    Ellipse(dc, center.x - radius, center.y - radius, center.x + radius, center.y + radius);
}

void DialPen::Line(POINT from, POINT to) const {
    MoveToEx(dc, from.x, from.y, nullptr);
    LineTo(dc, to.x, to.y);
}

void DrawDialGround(HDC dc, const ShortRect& bounds) {
    const DialPen outline(dc, 2, RGB(0, 0, 0), WHITE_BRUSH);
    Ellipse(dc, bounds.left + 1, bounds.top + 1, bounds.right - 1, bounds.bottom - 1);
}
