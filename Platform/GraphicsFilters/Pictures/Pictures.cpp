#include "Platform/GraphicsFilters/Pictures/Pictures.h"

namespace filters {

Raster RasterOf(PictureSource& source) {
    const BITMAPINFOHEADER& header = source.header;
    Raster raster{header.biWidth, header.biHeight, header.biBitCount, {}, {}, {}, {}, {}};
    for (int i = 0; raster.depth <= 8 && i < 1 << raster.depth; ++i)
        raster.palette.push_back(
            {source.colors[i].rgbRed, source.colors[i].rgbGreen, source.colors[i].rgbBlue});
    const size_t rowBytes = (size_t(raster.columns) * size_t(raster.depth) + 7) / 8;
    raster.readRow = [&source, rowBytes, isBlueFirst = raster.depth == 24](int32_t number, uint8_t* pixels) {
        const uint8_t* row = source.Row(number);
        if (!isBlueFirst) std::copy_n(row, rowBytes, pixels);
        for (size_t at = 0; isBlueFirst && at < rowBytes; at += 3) {
            pixels[at] = row[at + 2];
            pixels[at + 1] = row[at + 1];
            pixels[at + 2] = row[at];
        }
    };
    return raster;
}

} // namespace filters
