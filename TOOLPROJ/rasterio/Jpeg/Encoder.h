// Makes a JPEG file of a grey, indexed, RGB or CMYK image, on all cores. For a baseline file the image is
// transformed twice, to count the symbols and to write them, and no coefficient is kept. Progressive files
// and the preview need them all.
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Scans.h"
#include "TOOLPROJ/rasterio/Jpeg/Source.h"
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
    Status Transform(int32_t number, JpegSource& source, JpegMcuRow& row) const;
    Status TransformAll();
    template <class Work> Status WithRows(const Work& work) const;
    template <class Visit> Status ForEachRowOf(int32_t part, Visit visit) const;

    const ImageRef image;
    const JpegFields settings;
    const bool withPreview, keepsRows;
    JpegFrame frame;
    int32_t rowCount, rowsInPart, partCount; // rows of MCUs, which are worked on by rows of tiles
    std::vector<JpegMcuRow> kept;
};
