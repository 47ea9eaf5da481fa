// Makes a JPEG file of a grey, indexed, RGB or CMYK image. The image is read once, by Transform; the file and
// the preview are both made from the coefficients that are kept.
#pragma once

#include "TOOLPROJ/rasterio/Jpeg/Frame.h"
#include "TOOLPROJ/rasterio/Jpeg/Source.h"
#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"

class JpegEncoder {
public:
    JpegEncoder(ImageRef image, const JpegFields& settings);

    // The steps of progress that Transform and Decode take each.
    int64_t CountPixels() const { return int64_t(frame.height) * frame.width; }

    Status Transform();
    std::vector<uint8_t> EncodeScans() const { return WriteJpegFile(frame); }

    // What a reader of the file sees, as a new image: RGB for an indexed one.
    Status Decode(ImageRef* preview) const;

private:
    const ImageRef image;
    const JpegFields settings;
    JpegSource source;
    JpegFrame frame;
};
