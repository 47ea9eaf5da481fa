// Images as cell arrays, band by band.
#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"
#include "TOOLPROJ/Export/Stream/Stream.h"

#include <array>

std::vector<uint8_t> PackRows(const PSPixelMap& map, int32_t firstRow, int32_t rows, int32_t rowBytes) {
    std::vector<uint8_t> packed(size_t(rows) * size_t(rowBytes));
    for (ptrdiff_t y = 0; y < rows; ++y) {
        const uint8_t* const from = map.baseAddr + (firstRow + y) * map.rowBytes;
        uint8_t* to = packed.data() + y * rowBytes;
        for (ptrdiff_t x = 0; x < map.bounds.right - map.bounds.left; ++x)
            for (ptrdiff_t plane = 0; plane < 3; ++plane)
                *to++ = from[x * map.colBytes + plane * map.planeBytes];
    }
    return packed;
}

bool CExInsoFilter::DrawImage(ImageRecord& image) {
    constexpr int32_t kBandBytes = 50000;
    stream.lacksPictures |= !stream.hasPictures;
    if (!stream.hasPictures) return true;
    stream.isEmpty = false;
    const int32_t width = image.m_nWidth, height = image.m_nHeight;
    if (width < 1 || height < 1 || width > INT16_MAX || height > INT16_MAX || !image.ConvertToMode(kRgbMode))
        return true;
    PSPixelMap pixels = image.m_zImageInfo;
    pixels.baseAddr = const_cast<uint8_t*>(image.LockImageData());

    const double scale = options.OutputPrecisionDPI() / 72.0;
    const auto cornersOf = [&](int32_t firstRow, int32_t rows) {
        const double left = image.m_xPosition / scale, right = left + width / scale;
        const double top = (image.m_yPosition + firstRow) / scale, bottom = top + rows / scale;
        return std::array{ToCells(left, bottom), ToCells(right, top), ToCells(right, bottom)};
    };
    const CellCounts all{width, height};
    stream.Send<Element::CBeginCellArray>(cornersOf(0, height).data(), &all, kRgbCells, 1, 1, 3, 0);
    const int32_t rowBytes = PaddedRowBytes(width), bandRows = std::max(1, kBandBytes / rowBytes);
    for (int32_t row = 0; row < height; row += bandRows) {
        const CellCounts band{width, std::min(bandRows, height - row)};
        stream.Send<Element::CCellArray>(cornersOf(row, band.rows).data(), &band, kRgbCells, 1,
                                         PackRows(pixels, row, band.rows, rowBytes).data());
    }
    stream.Send<Element::CEndCellArray>();
    image.ReleaseImageData();
    return true;
}
