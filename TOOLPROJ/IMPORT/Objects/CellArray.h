// Rows of pixels on their way into an image of the host.
//
// Make one, ConvertCellArrayPixels, ReadCellArrayBlock until all rows are there, then FlushCellArrayImage for
// a paint object or TakeImage for the image alone.
#pragma once

#include "TOOLPROJ/IMPORT/Objects/ObjBase.h"
#include "TOOLPROJ/IMPORT/Picture/ColorDef.h"

#include <memory>

namespace import {

struct CCellArrayAtt {
    int32_t rows, columns;
    int32_t bitsPerPixel; // 0 is one bit for two colours that aren't in the colour table

    // Whether there can be such pixels.
    bool IsValid() const;
    int64_t RowBytes() const { return ComputeRowBytes32(columns, std::max(bitsPerPixel, 1)); }
    size_t ByteCount() const { return size_t(rows) * size_t(RowBytes()); }
};

class CImageCellArray {
public:
    // The first row runs from corner P to R.
    CImageCellArray(const gdp::CParallelogram& place, const CCellArrayAtt& cells)
        : place(place), cells(cells) {}
    CImageCellArray(const CImageCellArray&) = delete;
    CImageCellArray& operator=(const CImageCellArray&) = delete;
    ~CImageCellArray();

    // Makes the image, white. The two colours are those of cells without a depth.
    void ConvertCellArrayPixels(const ColorTable& table, CColorDef colour0 = CColorDef::White(),
                                CColorDef colour1 = CColorDef::Black());

    // The next rows. What lies beyond the image, or has another depth, is left out.
    void ReadCellArrayBlock(const uint8_t* data, const CCellArrayAtt& block);
    void ReadCellArrayPixels(const uint8_t* data) { ReadCellArrayBlock(data, cells); }

    // Greys, white where the image shows.
    void SetMask(const CCellArrayAtt& size, const uint8_t* data);

    obj::CObjBase FlushCellArrayImage();
    ImageRef TakeImage() { return std::exchange(image, nullptr); }

    // Before it is turned and moved.
    FixedRect Bounds() const { return DoubleRectToFixed(NormalizeDoubleRect(place.frame)); }

private:
    void MakeImage(ImageMode mode);
    void SetPalette(const ColorTable& table) const;
    void WriteRowsToChannels(const uint8_t* data, int32_t rowBytes, int32_t rows, int32_t columns);

    gdp::CParallelogram place;
    CCellArrayAtt cells;
    bool invert = false;
    int32_t rowsReceived = 0;
    ImageRef image;
    std::unique_ptr<CImageCellArray> mask;
};

} // namespace import
