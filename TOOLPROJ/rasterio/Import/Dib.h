// Device-independent bitmaps, as icons, scanners and the imaging library have them.
#pragma once

#include "Platform/Windows/Gdi/Bitmaps.h"
#include "TOOLPROJ/rasterio/Import/Import.h"

#include <span>

// A whole one in memory, of 1, 2, 4, 8 or 24 bits.
struct Dib {
    int32_t width, height;
    int bits;
    bool isTopDown;
    int colorCount;
    size_t rowBytes;
    const RGBQUAD* colors;
    const uint8_t* rows;

    // The colours begin at the address, and the rows follow them.
    Dib(const BITMAPINFOHEADER& header, const void* colors);

    // Counted from the top, however they are stored.
    const uint8_t* Row(int32_t y) const { return rows + size_t(isTopDown ? y : height - 1 - y) * rowBytes; }
};
bool HasDibBits(const BITMAPINFOHEADER& header);

// Describes the picture but for its resolution. True when its colours are the greys, each in its own place.
bool DescribeDib(const Dib& dib, AcquireRecord& record);
Status StoreDibRows(const Dib& dib, bool invertsBits, AcquireRecord& record, ImportRequest& request);

// The same for a table of colours alone.
bool TakeColors(const RGBQUAD* colors, int count, AcquireRecord& record);

// Gives each pixel of 1, 2 or 4 bits a byte of its own; the first one lies in the highest bits.
void ExpandBitsToBytes(const uint8_t* row, int bits, std::span<uint8_t> pixels);

// Whether the first two colours are those, in either order.
bool AreBlackAndWhite(const RGBQUAD* colors);
