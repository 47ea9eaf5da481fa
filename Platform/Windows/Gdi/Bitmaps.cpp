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

LONG GetBitmapBits(HBITMAP handle, LONG size, void* bits) {
    const Bitmap* bitmap = Find<Bitmap>(handle);
    if (!bitmap) return 0;
    const size_t all = bitmap->storage.size();
    if (!bits) return LONG(all);
    const size_t count = std::min(all, size_t(std::max(size, 0)));
    std::memcpy(bits, bitmap->storage.data(), count);
    return LONG(count);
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

// Calls back with the rows of a bitmap and of the bits that belong together, and answers their number.
template <class Callback>
static int ForRows(const DibFormat& format, const Pixels& bitmap, UINT startRow, UINT rows, Callback&& copy) {
    if (startRow >= UINT(format.height)) return 0;
    rows = std::min(rows, UINT(format.height) - startRow);
    for (int i = 0; i < int(rows); i++) {
        const int y = format.topDown ? int(startRow) + i : format.height - int(startRow + rows) + i;
        if (y < bitmap.height) copy(y, i);
    }
    return int(rows);
}

int SetDIBits(HDC dc, HBITMAP handle, UINT startRow, UINT rows, const void* bits, const BITMAPINFO* info,
              UINT colorUse) {
    const Bitmap* bitmap = Find<Bitmap>(handle);
    const std::optional<DibFormat> format = ReadFormat(info, colorUse, PaletteOf(dc));
    if (!bitmap || !format || !bits) return 0;
    const int given = int(std::min<int64_t>(rows, format->height - int64_t(startRow)));
    if (given <= 0) return 0;
    const DibPixels dib = ReadPixels(*format, bits, given);
    return ForRows(*format, bitmap->pixels, startRow, rows,
                   [&](int y, int row) { CopyRow(dib.pixels, row, bitmap->pixels, y); });
}

static void WriteColors(BITMAPINFO& info, const std::vector<Rgb>& colors, UINT colorUse) {
    uint8_t* table = reinterpret_cast<uint8_t*>(&info) + info.bmiHeader.biSize;
    for (size_t i = 0; i < colors.size(); i++) {
        if (colorUse == DIB_PAL_COLORS) {
            const WORD place = WORD(i);
            std::memcpy(table + i * 2, &place, 2);
        } else {
            const RGBQUAD color = QuadOf(colors[i]);
            std::memcpy(table + i * 4, &color, 4);
        }
    }
}

int GetDIBits(HDC, HBITMAP handle, UINT startRow, UINT rows, void* bits, BITMAPINFO* info, UINT colorUse) {
    const Bitmap* bitmap = Find<Bitmap>(handle);
    if (!bitmap || !info || info->bmiHeader.biSize < sizeof(BITMAPINFOHEADER)) return 0;
    BITMAPINFOHEADER& header = info->bmiHeader;
    const Pixels& pixels = bitmap->pixels;
    const bool asksFormat = header.biBitCount == 0;
    if (asksFormat) {
        header.biBitCount = WORD(pixels.depth);
        header.biWidth = pixels.width;
        header.biHeight = pixels.height;
    } else if (!bits) {
        header.biWidth = pixels.width;
        header.biHeight = header.biHeight < 0 ? -pixels.height : pixels.height;
    }
    if (asksFormat || !bits) {
        header.biPlanes = 1;
        header.biCompression = BI_RGB;
        header.biClrUsed = header.biClrImportant = 0;
        header.biSizeImage =
            DWORD(RowBytes(header.biWidth, header.biBitCount, 4) * std::abs(header.biHeight));
        if (asksFormat) return pixels.height;
    }
    if (header.biBitCount <= 8) {
        // The table is the callee's to fill, whatever it held.
        header.biClrUsed = 0;
        WriteColors(*info,
                    header.biBitCount == pixels.depth ? pixels.colors : StandardColors(header.biBitCount),
                    colorUse);
    }
    if (!bits) return pixels.height;
    const std::optional<DibFormat> format = ReadFormat(info, DIB_RGB_COLORS, nullptr);
    if (!format || (format->compression != BI_RGB && format->compression != BI_BITFIELDS)) return 0;
    const int wanted = int(std::min<int64_t>(rows, format->height - int64_t(startRow)));
    if (wanted <= 0) return 0;
    const DibPixels dib = ReadPixels(*format, bits, wanted);
    return ForRows(*format, pixels, startRow, rows,
                   [&](int y, int row) { CopyRow(pixels, y, dib.pixels, row); });
}
