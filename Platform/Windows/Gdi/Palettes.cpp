#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Dib.h"
#include <algorithm>

using namespace gdi;

static PALETTEENTRY EntryOf(Rgb rgb) {
    return {BYTE(rgb >> 16), BYTE(rgb >> 8), BYTE(rgb), 0};
}

// The screen shows true colours. What it would have as a palette are its 20 fixed colours.
std::unique_ptr<Palette> gdi::NewDefaultPalette() {
    auto palette = std::make_unique<Palette>();
    const std::vector<Rgb>& colors = StandardColors(8);
    for (size_t i : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 246, 247, 248, 249, 250, 251, 252, 253, 254, 255}) {
        palette->entries.push_back(EntryOf(colors[i]));
    }
    return palette;
}

HPALETTE CreatePalette(const LOGPALETTE* log) {
    if (!log || log->palVersion != 0x300 || log->palNumEntries == 0) return {};
    auto palette = std::make_unique<Palette>();
    palette->entries.assign(log->palPalEntry, log->palPalEntry + log->palNumEntries);
    return Add<HPALETTE>(std::move(palette));
}

HPALETTE SelectPalette(HDC hdc, HPALETTE handle, BOOL) {
    DeviceContext* dc = ContextOf(hdc);
    Palette* palette = Find<Palette>(handle);
    if (!dc || !palette) return {};
    const HPALETTE old = dc->now.palette.As<HPALETTE>();
    dc->now.palette = palette;
    return old;
}

UINT RealizePalette(HDC hdc) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return GDI_ERROR;
    return 0; // entries of the screen's palette that changed
}
