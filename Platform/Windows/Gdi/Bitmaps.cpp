#include "Platform/Windows/Gdi/Bitmaps.h"
#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Dib.h"
#include <algorithm>
#include <cstring>

using namespace gdi;

// ---- Bitmaps

// Pixels start as 0. Null when the size makes no sense.
static std::unique_ptr<Bitmap> NewBitmap(int width, int height, int depth, int rowMultiple) {
    constexpr int64_t kMostBytes = INT32_MAX;
    const int64_t stride = RowBytes(width, depth, rowMultiple);
    if (width <= 0 || height <= 0 || stride > kMostBytes / height) return nullptr;
    auto bitmap = std::make_unique<Bitmap>();
    bitmap->storage.resize(size_t(stride * height));
    bitmap->pixels = {bitmap->storage.data(),
                      ptrdiff_t(stride),
                      width,
                      height,
                      depth,
                      StandardColors(depth),
                      depth == 16 ? kMasks555 : kMasks888};
    return bitmap;
}

static HBITMAP AddBitmap(std::unique_ptr<Bitmap> bitmap) {
    return bitmap ? Add<HBITMAP>(std::move(bitmap)) : HBITMAP();
}

Bitmap* gdi::StockBitmap() {
    static Bitmap* const bitmap = [] {
        const HBITMAP made = CreateBitmap(1, 1, 1, 1, nullptr);
        KeepForever(made);
        return Find<Bitmap>(made);
    }();
    return bitmap;
}

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
    const UINT depth = planes * bitsPerPixel;
    if (depth != 1 && depth != 4 && depth != 8 && depth != 16 && depth != 24 && depth != 32) return {};
    // A size of 0 gives the smallest monochrome bitmap.
    if (width == 0 || height == 0) return CreateBitmap(1, 1, 1, 1, nullptr);
    const HBITMAP bitmap = AddBitmap(NewBitmap(width, std::abs(height), int(depth), 2));
    if (bitmap && bits) SetBitmapBits(bitmap, DWORD(Find<Bitmap>(bitmap)->storage.size()), bits);
    return bitmap;
}

HBITMAP CreateCompatibleBitmap(HDC hdc, int width, int height) {
    const DeviceContext* dc = ContextOf(hdc);
    if (!dc) return {};
    if (width == 0 || height == 0) return CreateBitmap(1, 1, 1, 1, nullptr);
    const Pixels* like = dc->Target();
    std::unique_ptr<Bitmap> bitmap = NewBitmap(width, height, like ? like->depth : 32, 2);
    if (bitmap && like) {
        bitmap->pixels.colors = like->colors;
        bitmap->pixels.masks = like->masks;
    }
    return AddBitmap(std::move(bitmap));
}

LONG SetBitmapBits(HBITMAP handle, DWORD size, const void* bits) {
    Bitmap* bitmap = Find<Bitmap>(handle);
    if (!bitmap || !bits) return 0;
    const size_t count = std::min(bitmap->storage.size(), size_t(size));
    std::memcpy(bitmap->storage.data(), bits, count);
    return LONG(count);
}

// ---- Device-independent pictures

static const Palette* PaletteOf(HDC hdc) {
    const DeviceContext* dc = ContextOf(hdc);
    return dc ? &*dc->now.palette : nullptr;
}

HBITMAP CreateDIBSection(HDC hdc, const BITMAPINFO* info, UINT colorUse, void** bits, HANDLE, DWORD) {
    if (bits) *bits = nullptr;
    const std::optional<DibFormat> format = ReadFormat(info, colorUse, PaletteOf(hdc));
    if (!format || (format->compression != BI_RGB && format->compression != BI_BITFIELDS)) return {};
    std::unique_ptr<Bitmap> bitmap = NewBitmap(format->width, format->height, format->depth, 4);
    if (!bitmap) return {};
    bitmap->isSection = true;
    bitmap->pixels = ReadPixels(*format, bitmap->storage.data(), format->height).pixels;
    if (bits) *bits = bitmap->storage.data();
    return AddBitmap(std::move(bitmap));
}

// The section selected into a context, if it has a colour table.
static Bitmap* SelectedSection(HDC hdc) {
    const DeviceContext* dc = ContextOf(hdc);
    return dc && dc->now.bitmap && dc->now.bitmap->isSection ? &*dc->now.bitmap : nullptr;
}

UINT SetDIBColorTable(HDC dc, UINT start, UINT count, const RGBQUAD* colors) {
    Bitmap* bitmap = SelectedSection(dc);
    if (!bitmap || start >= bitmap->pixels.colors.size()) return 0;
    count = std::min(count, UINT(bitmap->pixels.colors.size()) - start);
    for (UINT i = 0; i < count; i++) bitmap->pixels.colors[start + i] = RgbOf(colors[i]);
    return count;
}
