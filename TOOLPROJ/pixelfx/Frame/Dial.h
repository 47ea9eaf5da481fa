// The round items in which dialogs show an angle.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Gdi.h"

struct Dial {
    ShortPoint center;
    int32_t radius;

    explicit Dial(const ShortRect& bounds);

    // The point that shows a value in a direction; the `longest` value lies on the rim.
    POINT PointOf(int32_t value, int32_t longest, int32_t degrees) const;
    // The other way round: the value that is shown as far from the centre as this point lies.
    int32_t ValueAt(ShortPoint point, int32_t longest) const;
};

// Draws with a pen and a brush until it ends.
class DialPen {
public:
    DialPen(HDC dc, int32_t width, COLORREF color, int32_t stockBrush);
    ~DialPen();
    DialPen(const DialPen&) = delete;
    DialPen& operator=(const DialPen&) = delete;

    void Circle(POINT center, int32_t radius) const;
    void Line(POINT from, POINT to) const;

private:
    HDC dc;
    HPEN pen;
    HGDIOBJ penBefore, brushBefore;
};

void DrawDialGround(HDC dc, const ShortRect& bounds);
