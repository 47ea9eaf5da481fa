#include "Platform/Windows/Gdi/DeviceContext.h"
#include <algorithm>
#include <cmath>

namespace gdi {

Settings::Settings()
    : pen(Stock<Pen>(BLACK_PEN)), brush(Stock<Brush>(WHITE_BRUSH)), font(Stock<Font>(SYSTEM_FONT)),
      palette(Stock<Palette>(DEFAULT_PALETTE)) {}

DeviceContext::DeviceContext(DWORD kind) : Object(kind) {}
DeviceContext::~DeviceContext() = default;

const Clip& DeviceContext::VisibleClip() {
    if (!clipKnown) {
        clipKnown = true;
        // A context that only measures is as large as the screen.
        const Pixels* target = Target();
        Area area(target ? target->Bounds() : RECT{0, 0, kScreenPixels.cx, kScreenPixels.cy});
        if (surface) area.Combine(visible, RGN_AND);
        for (const std::optional<Area>* narrower : {&now.metaClip, &now.clip}) {
            if (!*narrower) continue;
            Area moved = **narrower;
            moved.Move(origin.x, origin.y);
            area.Combine(moved, RGN_AND);
        }
        clip = Clip(area);
    }
    return clip;
}

static Matrix PageScale(const Mapping& m) {
    return {double(m.viewportExtent.cx) / m.windowExtent.cx, 0, 0,
            double(m.viewportExtent.cy) / m.windowExtent.cy, 0, 0};
}

void DeviceContext::MappingChanged() {
    const Mapping& m = now.mapping;
    Matrix page = PageScale(m);
    page.dx = m.viewportOrigin.x - m.windowOrigin.x * page.xx;
    page.dy = m.viewportOrigin.y - m.windowOrigin.y * page.yy;
    toDevice = m.world * page;
    if (m.outer) toDevice = toDevice * *m.outer;
}

Matrix DeviceContext::TextScale() const {
    const Mapping& m = now.mapping;
    Matrix page = PageScale(m);
    page.xx = std::abs(page.xx);
    page.yy = std::abs(page.yy);
    Matrix scale = m.world * page;
    if (m.outer) scale = scale * *m.outer;
    scale.dx = scale.dy = 0;
    return scale;
}

Rgb DeviceContext::Resolve(COLORREF color) const {
    if (color >> 24 != 1) return RgbOf(color);
    const std::vector<PALETTEENTRY>& entries = now.palette->entries;
    const size_t index = std::min<size_t>(LOWORD(color), entries.size() - 1);
    return entries.empty() ? 0
                           : RgbOf(RGB(entries[index].peRed, entries[index].peGreen, entries[index].peBlue));
}

} // namespace gdi
