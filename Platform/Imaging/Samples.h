// Files hold the opacity of a pixel after its colours. The library's rows have it apart.
#pragma once

#include "Platform/Imaging/Picture.h"

class PictureOfSamples : public PictureSource {
public:
    uint8_t* Opacity() override { return opacity.empty() ? nullptr : opacity.data(); }

protected:
    // A pixel of the file has `count` bytes: those that the header's bits say, and perhaps its opacity.
    void DescribeSamples(int count, bool hasOpacity);
    uint8_t* TakeSamples(uint8_t* samples); // blue first

    std::vector<uint8_t> opacity;

private:
    std::vector<uint8_t> row;
    size_t step = 0;
};

// A picture as a file is to hold it.
class SamplesOut {
public:
    enum Kind { kBlackAndWhite, kPalette, kGrey, kColors }; // the first two as given, the others in bytes

    // Transparent pictures have no palette, nor have those of formats without one.
    explicit SamplesOut(const PictureOut& picture, bool mayHavePalette = true);
    SamplesOut(const PictureOut& picture, Kind kind);

    int Count() const { return (kind == kColors ? 3 : 1) + picture.hasOpacity; } // in a pixel
    int Bits() const { return kind <= kPalette ? picture.header.biBitCount : 8; }
    uint8_t* Take(int32_t row); // blue first; valid until the next one, and may be changed

    const Kind kind;

private:
    const PictureOut& picture;
    std::vector<uint8_t> row, opacity, samples;
};
