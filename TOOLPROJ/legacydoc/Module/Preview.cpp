// The picture that later Windows files carry after their header, for the open dialog.
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/legacydoc/Format/DocumentRecords.h"
#include "TOOLPROJ/legacydoc/Library/FilePipes.h"
#include "TOOLPROJ/legacydoc/Module/Requests.h"

namespace {
// Null unless the block holds a plain header, its colours and all its rows.
const uint8_t* FindPixels(Bytes dib) {
    if (dib.size() < sizeof(BITMAPINFOHEADER)) return nullptr;
    const auto& header = *reinterpret_cast<const BITMAPINFOHEADER*>(dib.data());
    const int64_t bits = int64_t(header.biPlanes) * header.biBitCount;
    if (header.biSize != sizeof header || header.biCompression != BI_RGB || header.biPlanes != 1 ||
        header.biWidth <= 0 || header.biHeight <= 0 || bits == 0)
        return nullptr;
    const int64_t colors = header.biClrUsed ? header.biClrUsed : bits <= 8 ? 1 << bits : 0;
    const int64_t start = int64_t(sizeof header) + 4 * colors;
    const int64_t rowBytes = (header.biWidth * bits + 31) / 32 * 4;
    return (int64_t(dib.size()) - start) / rowBytes >= header.biHeight ? dib.data() + start : nullptr;
}

// It fills the area in one direction and keeps its proportions.
void DrawPreviewBitmap(HDC context, const BITMAPINFO& dib, const uint8_t* pixels, const ShortRect& area) {
    const int width = dib.bmiHeader.biWidth, height = dib.bmiHeader.biHeight;
    const int areaWidth = area.right - area.left, areaHeight = area.bottom - area.top;
    const bool isLandscape = height < width;
    const int drawnWidth = isLandscape ? areaWidth : int(int64_t(width) * areaHeight / height);
    int drawnHeight = isLandscape ? int(int64_t(height) * areaWidth / width) : areaHeight;
    int y = area.top + areaHeight / 2 - drawnHeight / 2;
    if (y < area.top) y = area.top + 2;
    if (areaHeight < drawnHeight) drawnHeight = areaHeight - 2;
    const int x = area.left + areaWidth / 2 - drawnWidth / 2;
    SetStretchBltMode(context, HALFTONE);
    StretchDIBits(context, x, y, drawnWidth, drawnHeight, 0, 0, width, height, pixels, &dib, DIB_RGB_COLORS,
                  SRCCOPY);
}
} // namespace

bool DrawLegacyPreview(const FileSpec* file, HDC context, const ShortRect& area) {
    CFileInputPipe pipe;
    int32_t fileLength, length;
    uint8_t raw[kHeaderSize];
    if (pipe.IFileInputPipeExt(file, &fileLength) || pipe.Read(raw, sizeof raw) || IsMacHeader(raw))
        return false;
    const auto header = FieldReader(raw, false).Get<LegacyHeader>();
    if (CheckLegacyHeader(header) != HeaderKind::Accepted ||
        header.formatVersion <= kLastVersionWithoutPreview)
        return false;
    pipe.SetByteOrder(kLittleEndian);
    OwnedBlock<uint8_t> dib;
    if (pipe.ReadLong(length) || length <= 0 || length > fileLength || dib.Allocate(length) ||
        pipe.Read(dib, length))
        return false;
    const uint8_t* const bytes = dib;
    const uint8_t* const pixels = FindPixels({bytes, size_t(length)});
    if (pixels) DrawPreviewBitmap(context, *reinterpret_cast<const BITMAPINFO*>(bytes), pixels, area);
    return pixels;
}
