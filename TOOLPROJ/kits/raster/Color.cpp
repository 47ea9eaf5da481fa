#include "TOOLPROJ/kits/raster/Color.h"

#include "TOOLPROJ/kits/raster/Hls.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"

#include <cstdlib>

void RgbToHls(int16_t red, int16_t green, int16_t blue, int16_t* hue, int16_t* saturation,
              int16_t* lightness) {
    const Hls color = HlsOf({red, green, blue});
    *saturation = int16_t(color.saturation);
    *lightness = int16_t(color.lightness);
    if (color.saturation) *hue = int16_t(color.hue);
}

void HlsToRgb(int16_t hue, int16_t saturation, int16_t lightness, int16_t* red, int16_t* green,
              int16_t* blue) {
    const Rgb color = RgbOf({hue, saturation, lightness});
    *red = int16_t(color.red);
    *green = int16_t(color.green);
    *blue = int16_t(color.blue);
}

int16_t HueToChannel(int16_t low, int16_t high, int16_t hue) {
    return int16_t(ChannelOfHue(low, high, hue));
}

constexpr int32_t kQuarterTurn = 16384;
constexpr int32_t kWholeTurn = 65536;

void ConvertLabToLch16(const uint8_t* lab, Lch16* out) {
    const int32_t a = lab[1] - 128;
    const int32_t b = lab[2] - 128;
    const int32_t strengthA = std::abs(a);
    const int32_t strengthB = std::abs(b);

    // The angle from the a axis; the tangent stands for it up to the diagonal.
    int32_t angle = 0;
    if (strengthA > strengthB)
        angle = strengthB * (kQuarterTurn / 2) / strengthA;
    else if (strengthB > 0)
        angle = kQuarterTurn - strengthA * (kQuarterTurn / 2) / strengthB;
    if (a < 0) angle = 2 * kQuarterTurn - angle;
    if (b < 0) angle = kWholeTurn - angle;

    out->hue = uint16_t(angle);
    out->chroma = uint16_t(std::min(std::max(strengthA, strengthB), 127) * 65535 / 128);
    out->lightness = uint16_t(lab[0] * 65535 / 255);
}

void ConvertLch16ToLab(const Lch16* lch, uint8_t* lab) {
    int32_t angle = lch->hue;
    if (angle > 2 * kQuarterTurn) angle = kWholeTurn - angle;
    if (angle > kQuarterTurn) angle = 2 * kQuarterTurn - angle;

    int32_t a = lch->chroma;
    int32_t b = lch->chroma;
    if (angle <= kQuarterTurn / 2)
        b = b * angle / (kQuarterTurn / 2);
    else
        a = a * (kQuarterTurn - angle) / (kQuarterTurn / 2);
    if (lch->hue >= kQuarterTurn && lch->hue < 3 * kQuarterTurn) a = -a;
    if (lch->hue >= 2 * kQuarterTurn) b = -b;

    lab[0] = uint8_t(lch->lightness * 255 / 65535);
    lab[1] = uint8_t(std::min(128 + a * 128 / 65535, 255));
    lab[2] = uint8_t(std::min(128 + b * 128 / 65535, 255));
}

void LabToHueChroma(int32_t L, int32_t a, int32_t b, int16_t* hue, int16_t* chroma, int16_t* lightness) {
    const uint8_t lab[3] = {uint8_t(L), uint8_t(a), uint8_t(b)};
    Lch16 lch;
    ConvertLabToLch16(lab, &lch);
    *hue = int16_t((lch.hue * 360 + 32768) / 65535);
    *chroma = int16_t((lch.chroma * 255 + 32768) / 65535);
    *lightness = int16_t((lch.lightness * 255 + 32768) / 65535);
}

void HueChromaToLab(int16_t hue, int16_t chroma, int16_t lightness, int16_t* L, int16_t* a, int16_t* b) {
    const Lch16 lch{uint16_t((hue * 65535 + 180) / 360), uint16_t((chroma * 65535 + 128) / 255),
                    uint16_t((lightness * 65535 + 128) / 255)};
    uint8_t lab[3];
    ConvertLch16ToLab(&lch, lab);
    *L = lab[0];
    *a = lab[1];
    *b = lab[2];
}

// The usual pixel layouts get loops of their own, with the steps as constants, which the compiler can turn
// into loads of many pixels. GrayOf makes a byte of the addresses of a pixel's first plane and its plane
// offset.
template <class GrayOf>
void MakeGrayRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                  ptrdiff_t sourceStep, ptrdiff_t planeOffset, uint8_t* destination,
                  int32_t destinationRowBytes, GrayOf grayOf) {
    for (int32_t row = 0; row < rows; ++row) {
        if (sourceStep == 3 && planeOffset == 1) {
            for (ptrdiff_t i = 0; i < pixels; ++i) destination[i] = grayOf(source + 3 * i, 1);
        } else if (sourceStep == 4 && planeOffset == 1) {
            for (ptrdiff_t i = 0; i < pixels; ++i) destination[i] = grayOf(source + 4 * i, 1);
        } else if (sourceStep == 1) {
            for (ptrdiff_t i = 0; i < pixels; ++i) destination[i] = grayOf(source + i, planeOffset);
        } else {
            for (ptrdiff_t i = 0; i < pixels; ++i)
                destination[i] = grayOf(source + sourceStep * i, planeOffset);
        }
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
}

struct Luminance {
    uint8_t operator()(const uint8_t* pixel, ptrdiff_t planeOffset) const {
        return uint8_t(Over255(77 * pixel[0] + 150 * pixel[planeOffset] + 28 * pixel[2 * planeOffset]));
    }
};

WIDE_LOOPS void ConvertRgbRowsToGray(int32_t rows, int32_t pixels, const uint8_t* source,
                                     int32_t sourceRowBytes, int32_t sourceStep, int32_t planeOffset,
                                     uint8_t* destination, int32_t destinationRowBytes) {
    if (OfferToHost(&HostBitmapOps::ConvertRgbRowsToGray, rows, pixels, source, sourceRowBytes, sourceStep,
                    planeOffset, destination, destinationRowBytes))
        return;
    MakeGrayRows(rows, pixels, source, sourceRowBytes, sourceStep, planeOffset, destination,
                 destinationRowBytes, Luminance());
}

struct AlphaMean {
    uint8_t operator()(const uint8_t* pixel, ptrdiff_t planeOffset) const {
        const int32_t alpha = pixel[3 * planeOffset];
        const int32_t sum = pixel[0] + pixel[planeOffset] + pixel[2 * planeOffset];
        return uint8_t(alpha - (765 - sum) * alpha / 765);
    }
};

WIDE_LOOPS void ComputeAlphaMeanRows(int32_t rows, int32_t pixels, const uint8_t* source,
                                     int32_t sourceRowBytes, int32_t sourceStep, int32_t planeOffset,
                                     uint8_t* destination, int32_t destinationRowBytes) {
    MakeGrayRows(rows, pixels, source, sourceRowBytes, sourceStep, planeOffset, destination,
                 destinationRowBytes, AlphaMean());
}

template <int kPlanes>
void Desaturate(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                uint8_t* destination, int32_t destinationRowBytes) {
    for (int32_t row = 0; row < rows; ++row) {
        for (ptrdiff_t i = 0; i < pixels; ++i) {
            const uint8_t* pixel = source + kPlanes * i;
            const uint8_t highest = std::max(pixel[0], std::max(pixel[1], pixel[2]));
            const uint8_t lowest = std::min(pixel[0], std::min(pixel[1], pixel[2]));
            const uint8_t gray = uint8_t((highest + lowest) / 2);
            uint8_t* out = destination + kPlanes * i;
            if constexpr (kPlanes == 4) out[3] = pixel[3];
            out[0] = gray;
            out[1] = gray;
            out[2] = gray;
        }
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
}

WIDE_LOOPS void DesaturateRgbRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                                  uint8_t* destination, int32_t destinationRowBytes) {
    if (OfferToHost(&HostBitmapOps::DesaturateRgbRows, rows, pixels, source, sourceRowBytes, destination,
                    destinationRowBytes))
        return;
    Desaturate<3>(rows, pixels, source, sourceRowBytes, destination, destinationRowBytes);
}

WIDE_LOOPS void DesaturateRgbaRows(int32_t rows, int32_t pixels, const uint8_t* source,
                                   int32_t sourceRowBytes, uint8_t* destination,
                                   int32_t destinationRowBytes) {
    if (OfferToHost(&HostBitmapOps::DesaturateRgbaRows, rows, pixels, source, sourceRowBytes, destination,
                    destinationRowBytes))
        return;
    Desaturate<4>(rows, pixels, source, sourceRowBytes, destination, destinationRowBytes);
}
