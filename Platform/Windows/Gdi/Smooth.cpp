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

// The parts of a colour with 16 bits for each.
static uint64_t Spread(Rgb color) {
    return (color & 0xFF00FF) | uint64_t(color & 0xFF00) << 24;
}

static Rgb Mixed(Rgb below, Rgb above, uint32_t coverage) {
    const uint64_t sum = Spread(below) * (255 - coverage) + Spread(above) * coverage + 0x7F007F007F;
    // Divided by 255.
    const uint64_t mixed = (sum + (sum >> 8 & 0xFF00FF00FF) + 0x100010001) >> 8 & 0xFF00FF00FF;
    return Rgb(mixed | mixed >> 24) & 0xFFFFFF;
}

void SmoothPainter::Mix(int x, int y, int count, const uint8_t* coverage) {
    OpenRun pixels(target, x, y, count, room);
    const bool isPlain = target.IsPlain();
    for (int i = 0; i < count; i++) {
        if (coverage[i] == 0) continue;
        pixels[i] = isPlain              ? Mixed(pixels[i], color, coverage[i])
                    : coverage[i] == 255 ? value
                                         : target.ValueOf(Mixed(target.RgbAt(pixels[i]), color, coverage[i]));
    }
}

bool DrawsSmoothly(const DeviceContext& dc, const Brush& brush) {
    return dc.antialiased && dc.Target() && dc.Target()->depth > 8 && dc.now.rop2 == R2_COPYPEN &&
           brush.log.lbStyle == BS_SOLID;
}

} // namespace gdi
