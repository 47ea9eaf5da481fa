// The Gaussian blur that several filters are made of. Their settings hold radiusTenths, kernelLength and
// weights.
#pragma once

#include "Core/API/PixelOps.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include <vector>

// The slider gives the small radii more room: up to 10 pixels on its first 0.3, up to 60 on the next, and
// then `tenthsPerPosition` to its end.
template <int32_t tenthsPerPosition>
constexpr SliderScale kRadiusScale = {
    [](const FilterParameter&, double position) {
        if (position <= 0.3) return double(int32_t(position * 334)) / 10;
        const double tenths =
            position <= 0.6 ? (position - 0.3) * 1667 + 100 : (position - 0.6) * tenthsPerPosition + 600;
        return double((int32_t(tenths) + 5) / 10); // whole pixels
    },
    [](const FilterParameter&, double radius) {
        const double tenths = radius * 10;
        if (tenths <= 100) return tenths / 334;
        return tenths <= 600 ? (tenths - 100) / 1667 + 0.3 : (tenths - 600) / tenthsPerPosition + 0.6;
    }};

template <class Settings> Status MakeGaussianKernel(FilterRecord& record) {
    auto& settings = SettingsOf<Settings>(record);
    hostGlobals->hostServices->imageOps->MakeGaussianWeights(settings.radiusTenths / 10.0, settings.weights,
                                                             &settings.kernelLength);
    return kNoError;
}

template <class Settings> void InputWithKernel(FilterRecord& record) {
    GrowInput(record, SettingsOf<Settings>(record).kernelLength - 1);
}

// Blurs the input into the output. The kernel is its middle weight and those to one side of it.
Status BlurGaussian(FilterRecord& record, const int32_t* weights, int32_t kernelLength);

template <class Settings> Status BlurGaussian(FilterRecord& record) {
    const auto& settings = SettingsOf<Settings>(record);
    return BlurGaussian(record, settings.weights, settings.kernelLength);
}

// For filters that compare the colours with their blur, see LighterBy: the opacity of the input, and that of
// the output as blurred as its colours. Empty when all pixels are opaque.
struct BlurredOpacities {
    std::vector<uint8_t> sharp, blurred;

    const uint8_t* SharpAt(const FilterRecord& record, int32_t row, int32_t column) const;
    const uint8_t* BlurredAt(const FilterRecord& record, int32_t row, int32_t column) const;
};
Status BlurGaussian(FilterRecord& record, const int32_t* weights, int32_t kernelLength,
                    BlurredOpacities& opacities);

template <class Settings> Status BlurGaussian(FilterRecord& record, BlurredOpacities& opacities) {
    const auto& settings = SettingsOf<Settings>(record);
    return BlurGaussian(record, settings.weights, settings.kernelLength, opacities);
}

// Makes each pixel of a transparent image from itself, its opacity, and by how much it is lighter than its
// blurred surroundings, where the white under the image doesn't count.
template <class Make>
void MakeFromDetail(const ShortRect& band, const FilterRecord& record, const BlurredOpacities& opacities,
                    Make make) {
    for (int32_t row = band.top; row < band.bottom; ++row) {
        const uint8_t* pixels = InputAt(record, row, band.left);
        const uint8_t* sharp = opacities.SharpAt(record, row, band.left);
        const uint8_t* blurred = opacities.BlurredAt(record, row, band.left);
        uint8_t* out = OutputAt(record, row, band.left);
        for (int32_t i = 0; i < band.right - band.left; ++i)
            out[i] = make(pixels[i], sharp[i], LighterBy(pixels[i], sharp[i], out[i], blurred[i]));
    }
}
