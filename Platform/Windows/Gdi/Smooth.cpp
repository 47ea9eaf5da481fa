#include "Platform/Windows/Gdi/Smooth.h"
#include <algorithm>

namespace gdi {

SmoothPainter::SmoothPainter(DeviceContext& dc, COLORREF color)
    : target(*dc.Target()), clip(dc.VisibleClip()), origin(dc.origin), color(dc.Resolve(color)),
      value(target.ValueOf(this->color)) {}

void SmoothPainter::Draw(int y, int left, int count, const uint8_t* coverage) {
    left += origin.x;
    clip.Cut(y + origin.y, left, left + count,
             [&](int from, int to) { Mix(from, y + origin.y, to - from, coverage + (from - left)); });
}

void SmoothPainter::Fill(int y, int left, int right) {
    clip.Cut(y + origin.y, left + origin.x, right + origin.x, [&](int from, int to) {
        OpenRun pixels(target, from, y + origin.y, to - from, room);
        std::fill(pixels.begin(), pixels.end(), value);
    });
}

void SmoothPainter::Mix(int x, int y, int count, const uint8_t* coverage) {
    OpenRun pixels(target, x, y, count, room);
    const bool isPlain = target.IsPlain();
    for (int i = 0; i < count; i++) {
        if (coverage[i] == 0) continue;
        pixels[i] = isPlain ? MixPixels(pixels[i], value, coverage[i])
                    : coverage[i] == 255
                        ? value
                        : target.ValueOf(MixPixels(target.RgbAt(pixels[i]), color, coverage[i]));
    }
}

bool DrawsSmoothly(const DeviceContext& dc, const Brush& brush) {
    return dc.antialiased && dc.Target() && dc.Target()->depth > 8 && dc.now.rop2 == R2_COPYPEN &&
           brush.log.lbStyle == BS_SOLID;
}

} // namespace gdi
