#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Recorder.h"

namespace gdi {

Settings::Settings()
    : pen(Stock<Pen>(BLACK_PEN)), brush(Stock<Brush>(WHITE_BRUSH)), font(Stock<Font>(SYSTEM_FONT)),
      palette(Stock<Palette>(DEFAULT_PALETTE)) {}

DeviceContext::DeviceContext(DWORD kind) : Object(kind) {}
DeviceContext::~DeviceContext() = default;

const Clip& DeviceContext::VisibleClip() {
    if (!clipKnown) {
        clipKnown = true;
        Area area;
        if (const Pixels* target = Target()) area = Area(target->Bounds());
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

void DeviceContext::MappingChanged() {
    const Mapping& m = now.mapping;
    const double x = double(m.viewportExtent.cx) / m.windowExtent.cx;
    const double y = double(m.viewportExtent.cy) / m.windowExtent.cy;
    const Matrix page{
        x, 0, 0, y, m.viewportOrigin.x - m.windowOrigin.x * x, m.viewportOrigin.y - m.windowOrigin.y * y};
    toDevice = m.world * page;
}

Rgb DeviceContext::Resolve(COLORREF color) const {
    if (color >> 24 != 1) return RgbOf(color);
    const std::vector<PALETTEENTRY>& entries = now.palette->entries;
    const size_t index = std::min<size_t>(LOWORD(color), entries.size() - 1);
    return entries.empty() ? 0
                           : RgbOf(RGB(entries[index].peRed, entries[index].peGreen, entries[index].peBlue));
}

} // namespace gdi
