// Rows of an image as files take them, like those of a device-independent bitmap: bits, of which a set one is
// black, a byte a pixel, or blue, green and red. Inks stay as the image has them.
#pragma once

#include "Platform/Windows/Gdi/Bitmaps.h"
#include "TOOLPROJ/rasterio/Export/Export.h"

#include <vector>

class FileRows {
public:
    explicit FileRows(const ExportRequest& request);

    bool HasOpacity() const { return bool(request.mask) || ownMaskPlane >= 0; }

    // With null for the opacity what isn't opaque is laid on white.
    Status Read(int32_t number, uint8_t* row, uint8_t* opacity);
    Status ReadOpacity(int32_t number, uint8_t* opacity); // of rows that have it

    // Of a pixel's byte.
    RGBQUAD ColorOf(int32_t value) const;

    // The image's own mode where the format takes it; otherwise RGB, or a bitmap where it takes nothing else.
    const ImageMode mode;

private:
    Status ReadColors(int32_t number, uint8_t* row);
    bool TakesOffWhite() const;
    Status ReadCover(int32_t number);
    void ConvertToRgb(uint8_t* row);
    Status ConvertToBits(int32_t number, uint8_t* row);
    void LayOnWhite(uint8_t* row) const;

    const ExportRequest& request;
    const ImageDoc& image;
    const int32_t planes;
    const int32_t ownMaskPlane; // -1 when the image has none
    std::vector<uint8_t> samples, greys, cover, maskRow;
};
