#include "Platform/Imaging/Samples.h"

void PictureOfSamples::DescribeSamples(int count, bool hasOpacity) {
    step = size_t(count);
    const size_t planes = header.biBitCount / 8, width = size_t(header.biWidth);
    if (planes < step) row.resize(width * planes);
    if (hasOpacity) opacity.resize(width);
}

uint8_t* PictureOfSamples::TakeSamples(uint8_t* samples) {
    const size_t planes = header.biBitCount / 8;
    if (planes == step) return samples;
    for (size_t at = 0; at < row.size(); at += planes, samples += step) {
        for (size_t i = 0; i < planes; ++i) row[at + i] = samples[i];
        if (!opacity.empty()) opacity[at / planes] = samples[planes];
    }
    return row.data();
}

static SamplesOut::Kind KindOf(const PictureOut& picture, bool mayHavePalette) {
    if (picture.header.biBitCount == 24) return SamplesOut::kColors;
    if (picture.IsGrey()) return SamplesOut::kGrey;
    const bool staysPacked = mayHavePalette && !picture.hasOpacity;
    if (picture.IsBlackAndWhite()) return staysPacked ? SamplesOut::kBlackAndWhite : SamplesOut::kGrey;
    return staysPacked ? SamplesOut::kPalette : SamplesOut::kColors;
}

SamplesOut::SamplesOut(const PictureOut& picture, bool mayHavePalette)
    : SamplesOut(picture, KindOf(picture, mayHavePalette)) {}

SamplesOut::SamplesOut(const PictureOut& picture, Kind kind)
    : kind(kind), picture(picture), row(picture.RowBytes()),
      opacity(picture.hasOpacity ? size_t(picture.header.biWidth) : 0) {
    const WORD bits = picture.header.biBitCount;
    if (bits != 1 && bits != 8 && bits != 24) throw ImagingError{kImagingUnsupportedBits};
    const bool isAsGiven = kind <= kPalette || bits == (kind == kGrey ? 8 : 24);
    if (!isAsGiven || picture.hasOpacity) samples.resize(size_t(picture.header.biWidth) * size_t(Count()));
}

uint8_t* SamplesOut::Take(int32_t number) {
    picture.Take(row, number, picture.hasOpacity ? opacity.data() : nullptr);
    if (samples.empty()) return row.data();
    const size_t width = size_t(picture.header.biWidth), step = size_t(Count());
    uint8_t* to = samples.data();
    if (picture.header.biBitCount == 24) {
        for (size_t x = 0; x < width; ++x, to += step)
            for (size_t i = 0; i < 3; ++i) to[i] = row[x * 3 + i];
    } else {
        const bool isPacked = picture.header.biBitCount == 1;
        for (size_t x = 0; x < width; ++x, to += step) {
            const RGBQUAD& color = picture.colors[isPacked ? row[x / 8] >> (7 - x % 8) & 1 : row[x]];
            to[0] = color.rgbBlue;
            if (kind == kColors) to[1] = color.rgbGreen, to[2] = color.rgbRed;
        }
    }
    for (size_t x = 0; x < opacity.size(); ++x) samples[(x + 1) * step - 1] = opacity[x];
    return samples.data();
}
