#include "Platform/Windows/User/Bitmaps.h"

#include "Platform/Windows/Gdi/Dib.h"
#include "Platform/Windows/Modules/Resources.h"

#include <algorithm>

namespace user {
HBITMAP MakeBitmap(std::span<const std::byte> dib, std::span<const COLORMAP> map) {
    std::optional<gdi::DibFormat> format = gdi::ReadFormat(dib.data(), DIB_RGB_COLORS, nullptr, dib.size());
    if (!format || format->size > dib.size() || !format->FitsInto(dib.size() - format->size, format->height))
        return {};
    const bool isMonochrome =
        format->depth == 1 &&
        format->colors == std::vector{gdi::RgbOf(RGB(0, 0, 0)), gdi::RgbOf(RGB(255, 255, 255))};
    const auto replace = [&](gdi::Rgb color) {
        const auto entry = std::find_if(map.begin(), map.end(), [&](const COLORMAP& candidate) {
            return gdi::RgbOf(candidate.from) == color;
        });
        return entry == map.end() ? color : gdi::RgbOf(entry->to);
    };
    for (gdi::Rgb& color : format->colors) color = replace(color);

    const gdi::DibPixels source = gdi::ReadPixels(*format, &dib[format->size], format->height);
    const HBITMAP bitmap = CreateBitmap(format->width, format->height, 1, isMonochrome ? 1 : 32, nullptr);
    const gdi::Bitmap* target = gdi::Find<gdi::Bitmap>(bitmap);
    for (int y = 0; target && y < format->height; y++) {
        gdi::CopyRow(source.pixels, y, target->pixels, y);
        if (!format->colors.empty() || map.empty()) continue;
        uint32_t* row = reinterpret_cast<uint32_t*>(target->pixels.Row(y));
        std::transform(row, row + format->width, row,
                       [&](uint32_t pixel) { return replace(pixel & 0xFFFFFF); });
    }
    return bitmap;
}

HBITMAP TakeMask(HBITMAP picture, COLORREF transparent) {
    const gdi::Bitmap* colors = gdi::Find<gdi::Bitmap>(picture);
    if (!colors) return {};
    const gdi::Pixels& from = colors->pixels;
    const HBITMAP mask = CreateBitmap(from.width, from.height, 1, 1, nullptr);
    const gdi::Pixels& to = gdi::Find<gdi::Bitmap>(mask)->pixels;
    for (int y = 0; y < from.height; y++)
        for (int x = 0; x < from.width; x++) {
            uint32_t value;
            from.Read(x, y, 1, &value);
            const uint32_t isTransparent = from.RgbAt(value) == gdi::RgbOf(transparent);
            to.Write(x, y, 1, &isTransparent);
            const uint32_t black = from.ValueOf(0);
            if (isTransparent) from.Write(x, y, 1, &black);
        }
    return mask;
}
} // namespace user

using namespace user;

HBITMAP LoadBitmapA(HINSTANCE instance, const char* name) {
    return MakeBitmap(loader::FindResourceData(instance, loader::kBitmap, name));
}

HBITMAP CreateMappedBitmap(HINSTANCE instance, intptr_t bitmap, UINT, COLORMAP* map, int count) {
    const COLORMAP toolBarColors[] = {{RGB(0x00, 0x00, 0x00), GetSysColor(COLOR_BTNTEXT)},
                                      {RGB(0x80, 0x80, 0x80), GetSysColor(COLOR_BTNSHADOW)},
                                      {RGB(0xC0, 0xC0, 0xC0), GetSysColor(COLOR_BTNFACE)},
                                      {RGB(0xFF, 0xFF, 0xFF), GetSysColor(COLOR_BTNHIGHLIGHT)}};
    const std::span<const COLORMAP> colors =
        map ? std::span<const COLORMAP>(map, size_t(count)) : toolBarColors;
    return MakeBitmap(loader::FindResourceData(instance, loader::kBitmap, MAKEINTRESOURCEA(WORD(bitmap))),
                      colors);
}

HANDLE LoadImageA(HINSTANCE instance, const char* name, UINT kind, int, int, UINT flags) {
    if (kind == IMAGE_CURSOR) return LoadCursorA(instance, name);
    if (kind == IMAGE_ICON) return LoadIconA(instance, name);
    const COLORMAP greys[] = {{RGB(0x80, 0x80, 0x80), GetSysColor(COLOR_3DSHADOW)},
                              {RGB(0xC0, 0xC0, 0xC0), GetSysColor(COLOR_3DFACE)},
                              {RGB(0xDF, 0xDF, 0xDF), GetSysColor(COLOR_3DLIGHT)}};
    const std::span<const COLORMAP> colors = flags & LR_LOADMAP3DCOLORS ? greys : std::span<const COLORMAP>();
    return MakeBitmap(loader::FindResourceData(instance, loader::kBitmap, name), colors);
}
