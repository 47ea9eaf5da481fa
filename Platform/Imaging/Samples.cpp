#include "Platform/Imaging/Samples.h"

#include <algorithm>

namespace {
constexpr size_t Turned(size_t sample, int planes) {
    return planes == 3 ? 2 - sample : sample;
}
template <int planes> void Split(const uint8_t* samples, size_t step, std::vector<uint8_t>& row) {
    for (size_t at = 0; at < row.size(); at += planes, samples += step)
        for (size_t i = 0; i < planes; ++i) row[at + i] = samples[Turned(i, planes)];
}
} // namespace

void PictureOfSamples::DescribeSamples(int count, bool hasOpacity) {
    step = count;
    row.resize(size_t(header.biWidth) * header.biBitCount / 8);
    if (hasOpacity) opacity.resize(size_t(header.biWidth));
}

uint8_t* PictureOfSamples::TakeSamples(const uint8_t* samples) {
    const int planes = header.biBitCount / 8;
    const auto split = planes == 1 ? Split<1> : planes == 3 ? Split<3> : Split<4>;
    split(samples, size_t(step), row);
    for (size_t x = 0; x < opacity.size(); ++x) opacity[x] = samples[x * size_t(step) + size_t(planes)];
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
    : kind(KindOf(picture, mayHavePalette)), picture(picture), row(picture.RowBytes()),
      opacity(picture.hasOpacity ? size_t(picture.header.biWidth) : 0) {
    const WORD bits = picture.header.biBitCount;
    if (bits != 1 && bits != 8 && bits != 24) throw ImagingError{kImagingUnsupportedBits};
    const bool isAsGiven = kind <= kPalette || (kind == kGrey && bits == 8 && !picture.hasOpacity);
    if (!isAsGiven) samples.resize(size_t(picture.header.biWidth) * size_t(Count()));
}

uint8_t* SamplesOut::Take(int32_t number) {
    picture.Take(row, number, picture.hasOpacity ? opacity.data() : nullptr);
    if (samples.empty()) return row.data();
    const size_t width = size_t(picture.header.biWidth), step = size_t(Count());
    uint8_t* to = samples.data();
    if (picture.header.biBitCount == 24) {
        for (size_t x = 0; x < width; ++x, to += step)
            for (size_t i = 0; i < 3; ++i) to[i] = row[x * 3 + Turned(i, 3)];
    } else {
        const bool isPacked = picture.header.biBitCount == 1;
        for (size_t x = 0; x < width; ++x, to += step) {
            const RGBQUAD& color = picture.colors[isPacked ? row[x / 8] >> (7 - x % 8) & 1 : row[x]];
            to[0] = color.rgbRed;
            if (kind == kColors) to[1] = color.rgbGreen, to[2] = color.rgbBlue;
        }
    }
    for (size_t x = 0; x < opacity.size(); ++x) samples[(x + 1) * step - 1] = opacity[x];
    return samples.data();
}
