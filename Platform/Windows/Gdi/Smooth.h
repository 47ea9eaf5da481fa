// Shapes with smooth edges, for contexts that want them.
#pragma once

#include "Platform/Windows/Gdi/DeviceContext.h"

namespace gdi {

// Mixes a colour with what is in the context.
class SmoothPainter {
public:
    SmoothPainter(DeviceContext& dc, COLORREF color);

    RECT Bounds() const { return Moved(clip.Box(), -origin.x, -origin.y); }
    // A run of pixels in device coordinates, with how much of each is covered (0 to 255).
    void Draw(int y, int left, int count, const uint8_t* coverage);
    // A run that is covered wholly.
    void Fill(int y, int left, int right);

private:
    void Mix(int x, int y, int count, const uint8_t* coverage);

    const Pixels& target;
    const Clip& clip;
    POINT origin;
    Rgb color;
    uint32_t value;
    std::vector<uint32_t> room;
};

// Whether the context wants smooth edges and the brush can have them.
bool DrawsSmoothly(const DeviceContext& dc, const Brush& brush);

// Fills figures, given in device coordinates, with a brush that can have smooth edges.
void FillSmoothly(DeviceContext& dc, const Outline& outline, int fillMode, const Brush& brush);

} // namespace gdi
