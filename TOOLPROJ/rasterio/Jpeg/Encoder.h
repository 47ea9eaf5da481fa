// Makes a JPEG file of a grey, indexed, RGB or CMYK image, on all cores. For a baseline file the image is
// transformed twice, to count the symbols and to write them, and no coefficient is kept. Progressive files
// and the preview need them all.
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Scans.h"
#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"

class JpegEncoder {
public:
    JpegEncoder(ImageRef image, const JpegFields& settings, bool withPreview);

    // Those of progress that all the work takes.
    int64_t CountSteps() const;

    Status Encode(std::vector<uint8_t>& file);

    // What a reader of the file sees, as a new image: RGB for an indexed one.
    Status Decode(ImageRef* preview) const;

private:
    template <class Work> Status WithRowsOf(const JpegPart& part, Work work) const;
    Status Transform(int32_t number, JpegTileRow& row) const;

    const ImageRef image;
    const JpegFields settings;
    const bool withPreview, keepsRows;
    JpegFrame frame;
    const int32_t rowCount; // of tiles
    std::vector<JpegTileRow> kept;
};
