// Between the channels of an image and the samples of a JPEG's components, strip by strip. A strip is what
// one tile has of a row of MCUs.
#pragma once

#include "Core/API/ImageDocs.h"

#include <array>
#include <vector>

constexpr int32_t kMostStripRows = 16;

// Samples of 0 to 255 from a strip's top left corner on; down-sampled ones take a quarter of it.
struct JpegSamplePlane {
    float rows[kMostStripRows][kTileSide];
};

class JpegSource {
public:
    // The image is grey, indexed, RGB or CMYK.
    JpegSource(ImageRef image, bool downsampling, int32_t smoothing);

    // Fills the planes. Where the image ends, its last samples go on to the end of the MCUs.
    Status LoadStrip(const PixelRect& strip);

    // Writes the planes into an image that isn't indexed.
    Status FlushStrip(const PixelRect& strip);

    // By how much a plane is smaller than the image, across and down.
    int32_t DivisorOf(size_t plane) const { return plane > 0 ? chromaDivisor : 1; }

    const int32_t chromaDivisor;
    std::vector<JpegSamplePlane> planes; // grey; Y, Cb and Cr; or the four inks

private:
    // A strip of one channel with a frame of one pixel.
    using BorderedStrip = std::array<std::array<uint8_t, kTileSide + 2>, kMostStripRows + 2>;

    bool IsColor() const { return planes.size() == 3; }
    Status FillBorderedStrip(size_t channel, const PixelRect& strip);
    void Smooth(const BorderedStrip& bytes, int32_t height, int32_t width, JpegSamplePlane& plane) const;
    void ConvertToYCbCr(int32_t height, int32_t width);
    void ConvertToRgb(int32_t row, int32_t width);

    const ImageRef image;
    const float neighbourWeight, centreWeight;
    std::vector<BorderedStrip> bordered; // the channel that was read last, and the colours of its indices
    std::vector<JpegSamplePlane> colors; // red, green and blue
};
