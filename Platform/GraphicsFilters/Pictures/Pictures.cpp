#include "Platform/GraphicsFilters/Pictures/Pictures.h"

#include "Platform/Windows/Kernel/WideLoops.h"

namespace filters {

WIDE_LOOPS static void CopyRedFirst(const uint8_t* __restrict row, size_t count, uint8_t* __restrict pixels) {
    for (size_t x = 0; x < count; ++x) {
        pixels[x * 3] = row[x * 3 + 2];
        pixels[x * 3 + 1] = row[x * 3 + 1];
        pixels[x * 3 + 2] = row[x * 3];
    }
}

Raster RasterOf(PictureSource& source) {
    const BITMAPINFOHEADER& header = source.header;
    Raster raster{header.biWidth, header.biHeight, header.biBitCount, {}, {}, {}, {}, {}};
    for (int i = 0; raster.depth <= 8 && i < 1 << raster.depth; ++i)
        raster.palette.push_back(
            {source.colors[i].rgbRed, source.colors[i].rgbGreen, source.colors[i].rgbBlue});
    const size_t rowBytes = (size_t(raster.columns) * size_t(raster.depth) + 7) / 8;
    raster.readRow = [&source, rowBytes, isBlueFirst = raster.depth == 24 && !source.GiveRedFirst()](
                         int32_t number, uint8_t* pixels) {
        const uint8_t* row = source.Row(number);
        if (isBlueFirst) {
            CopyRedFirst(row, rowBytes / 3, pixels);
        } else {
            std::copy_n(row, rowBytes, pixels);
        }
    };
    return raster;
}

} // namespace filters
