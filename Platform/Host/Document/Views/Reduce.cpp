// Images with few colours: each pixel hands what its colour is off to the neighbours that follow.
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/Rendering.h"

#include <algorithm>

namespace {

constexpr int kSteps = 6; // of red, green and blue in an even palette

// The nearest of `levels` even steps, as 0 to 255 and as its number.
struct Level {
    int value, number;
};
Level Nearest(int wanted, int levels) {
    const int number = (std::clamp(wanted, 0, 255) * (levels - 1) + 127) / 255;
    return {number * 255 / (levels - 1), number};
}

// Rounds a plane to even levels.
std::vector<uint8_t> Diffuse(const std::vector<int>& plane, int32_t width, int levels) {
    std::vector<uint8_t> numbers(plane.size());
    std::vector<int> below(size_t(width) + 2, 0), next(size_t(width) + 2, 0);
    int right = 0;
    for (size_t i = 0; i < plane.size(); i++) {
        const size_t x = i % size_t(width) + 1;
        if (x == 1) {
            below.swap(next);
            std::fill(next.begin(), next.end(), 0);
            right = 0;
        }
        const int wanted = plane[i] + (below[x] + right) / 16;
        const Level level = Nearest(wanted, levels);
        const int off = wanted - level.value;
        numbers[i] = uint8_t(level.number);
        right = off * 7;
        next[x - 1] += off * 3;
        next[x] += off * 5;
        next[x + 1] += off;
    }
    return numbers;
}

std::vector<int> Grey(const RgbImage& image) {
    std::vector<int> plane;
    for (size_t i = 0; i < image.pixels.size(); i += 3)
        plane.push_back((image.pixels[i] * 30 + image.pixels[i + 1] * 59 + image.pixels[i + 2] * 11 + 50) /
                        100);
    return plane;
}

std::vector<uint8_t> Indexed(const RgbImage& image) {
    std::vector<uint8_t> indices(image.pixels.size() / 3, 0);
    for (size_t c = 0; c < 3; c++) {
        std::vector<int> plane;
        for (size_t i = c; i < image.pixels.size(); i += 3) plane.push_back(image.pixels[i]);
        const std::vector<uint8_t> numbers = Diffuse(plane, image.width, kSteps);
        for (size_t i = 0; i < indices.size(); i++) indices[i] = uint8_t(indices[i] * kSteps + numbers[i]);
    }
    return indices;
}

void SetEvenPalette(uint8_t* palette) {
    for (int i = 0; i < kSteps * kSteps * kSteps; i++) {
        palette[i] = uint8_t(i / (kSteps * kSteps) * 255 / (kSteps - 1));
        palette[256 + i] = uint8_t(i / kSteps % kSteps * 255 / (kSteps - 1));
        palette[512 + i] = uint8_t(i % kSteps * 255 / (kSteps - 1));
    }
}

// One-bit rows, in which a set bit is black.
std::vector<uint8_t> Bits(const std::vector<uint8_t>& levels, int32_t width, int32_t rowBytes) {
    std::vector<uint8_t> bits(levels.size() / size_t(width) * size_t(rowBytes), 0);
    for (size_t i = 0; i < levels.size(); i++) {
        const size_t x = i % size_t(width);
        if (!levels[i]) bits[i / size_t(width) * size_t(rowBytes) + x / 8] |= uint8_t(0x80 >> x % 8);
    }
    return bits;
}

} // namespace

Status MakeImage(const RgbImage& pixels, ImageMode mode, double dotsPerInch, ImageRef* result) {
    const bool isTransparent = !pixels.opacity.empty() && HasMatte(mode);
    const Status status = NewImageDoc(mode, pixels.height, pixels.width, isTransparent, result);
    if (status != kNoError) return status;
    const PixelRect all{0, 0, pixels.height, pixels.width};
    const auto channel = [&](int32_t i) { return FindChannel((*result)->channels[i].channel); };
    switch (mode) {
    case kBitmapMode: {
        const int32_t rowBytes = (pixels.width + 7) / 8;
        channel(0)->WriteBits(
            all, Bits(Diffuse(Grey(pixels), pixels.width, 2), pixels.width, rowBytes).data(), rowBytes, 0);
        break;
    }
    case kGrayMode: {
        const std::vector<int> grey = Grey(pixels);
        channel(0)->Write(all, std::vector<uint8_t>(grey.begin(), grey.end()).data(), pixels.width, 1);
        break;
    }
    case kIndexedMode:
        SetEvenPalette(GetImageDocPalette(*result));
        channel(0)->Write(all, Indexed(pixels).data(), pixels.width, 1);
        break;
    default:
        for (int32_t i = 0; i < 3; i++)
            channel(i)->Write(all, pixels.pixels.data() + i, ptrdiff_t(pixels.width) * 3, 3);
    }
    if (isTransparent) MaskChannelOf(*result)->Write(all, pixels.opacity.data(), pixels.width, 1);
    SetImageDocHResolution(*result, ToFixed(dotsPerInch));
    SetImageDocVResolution(*result, ToFixed(dotsPerInch));
    return kNoError;
}
