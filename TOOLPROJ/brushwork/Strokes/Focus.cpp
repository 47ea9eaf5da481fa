// Blur and Sharpen: each dab works out its pixels anew from their eight neighbours.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"
#include "TOOLPROJ/kits/raster/Rows.h"

namespace {
// The source has one readable pixel all around.
using FocusRows = void(const ShortRect& rect, Rows source, OutRows result, uint8_t strength);

// What becomes of a pixel, from the four beside it and the four at its corners.
int32_t Blurred(int32_t pixel, int32_t sides, int32_t corners) {
    return (4 * pixel + 2 * sides + corners + 8) >> 4;
}
int32_t Sharpened(int32_t pixel, int32_t sides, int32_t corners) {
    return std::clamp((16 * pixel - sides - corners + 4) >> 3, 0, 255);
}

uint8_t MovedTowards(int32_t pixel, int32_t filtered, int32_t strength) {
    return uint8_t(pixel + (strength * (filtered - pixel) + 128) / 255);
}

template <class Kernel>
void FilterRows(const ShortRect& rect, Rows source, OutRows result, int32_t strength, Kernel kernel) {
    const int32_t columns = Width(rect);
    for (int32_t row = 0; row < Height(rect); ++row) {
        const uint8_t *above = source.At(row - 1, 0).data, *here = source.At(row, 0).data,
                      *below = source.At(row + 1, 0).data;
        uint8_t* __restrict out = result.At(row, 0).data;
        for (int32_t i = 0; i < columns; ++i) {
            const int32_t sides = above[i] + below[i] + here[i - 1] + here[i + 1];
            const int32_t corners = above[i - 1] + above[i + 1] + below[i - 1] + below[i + 1];
            out[i] = MovedTowards(here[i], kernel(here[i], sides, corners), strength);
        }
    }
}

WIDE_LOOPS void BlurTileRows(const ShortRect& rect, Rows source, OutRows result, uint8_t strength) {
    FilterRows(rect, source, result, strength, [](auto... pixels) { return Blurred(pixels...); });
}

WIDE_LOOPS void SharpenRows(const ShortRect& rect, Rows source, OutRows result, uint8_t strength) {
    if (OfferToHost(&HostBitmapOps::SharpenRows, Height(rect), Width(rect), source.data, source.rowBytes,
                    result.data, result.rowBytes, strength))
        return;
    FilterRows(rect, source, result, strength, [](auto... pixels) { return Sharpened(pixels...); });
}

// For an image with transparency, whose pixels lie over white. The neighbours' colours are taken off it and
// count as far as they are seen; the transparency stays.
template <class Kernel>
void FilterSeenRows(const ShortRect& rect, Rows source, Rows opacities, OutRows result, int32_t strength,
                    Kernel kernel) {
    for (int32_t row = 0; row < Height(rect); ++row)
        for (int32_t column = 0; column < Width(rect); ++column) {
            const int32_t pixel = *source.At(row, column).data, opacity = *opacities.At(row, column).data;
            const int32_t white = 255 - opacity;
            // The pixel as it would be with its neighbour's colour. Cut toward zero, so that what differs by
            // rounding alone is the same colour.
            const auto seen = [&](int32_t down, int32_t right) {
                const int32_t other = *source.At(row + down, column + right).data,
                              itsOpacity = *opacities.At(row + down, column + right).data;
                return pixel + ((other + itsOpacity - 255) * opacity - (pixel - white) * itsOpacity) / 255;
            };
            const int32_t sides = seen(-1, 0) + seen(1, 0) + seen(0, -1) + seen(0, 1);
            const int32_t corners = seen(-1, -1) + seen(-1, 1) + seen(1, -1) + seen(1, 1);
            const int32_t filtered = std::max(kernel(pixel, sides, corners), white);
            *result.At(row, column).data = MovedTowards(pixel, filtered, strength);
        }
}

template <FocusRows* filter, int32_t (*kernel)(int32_t pixel, int32_t sides, int32_t corners)>
class FocusStroke : public Stroke {
    using Stroke::Stroke;

    Status PaintDab(const Dab& dab) override {
        const ShortRect around = Narrow(Grown(dab.rect, 1));
        const bool isTransparent = record->inTransparencyMask;
        if (isTransparent) {
            if (const Status status = AskForPlanes(*record, {}, around, record->inLayerPlanes)) return status;
            opacities.resize(size_t(Area(around)));
            CopyRows(Height(around), Width(around), record->outData, record->outRowBytes, 1, opacities.data(),
                     Width(around), 1);
        }
        filtered.resize(size_t(Area(dab.rect)));
        const OutRows result{filtered.data(), Width(dab.rect)};
        for (int32_t plane = 0; plane < record->planes; ++plane) {
            if (const Status status = AskForPlanes(*record, {}, around, plane)) return status;
            const OutRows pixels = Output(*record).At(1, 1);
            if (isTransparent && IsColorPlane(*record, plane))
                FilterSeenRows(dab.rect, pixels, Rows{opacities.data(), Width(around)}.At(1, 1), result,
                               dab.strength, kernel);
            else
                filter(dab.rect, pixels, result, dab.strength);
            PaintImage(mode, dab.rect, pixels, dab.MaskAt(dab.rect), result, pixels);
        }
        return kNoError;
    }

    std::vector<uint8_t> filtered, opacities;
};

using O = PaintToolOptions;
constexpr OptionField kFields[] = {FadeStepsField(4, 110),
                                   SwitchField(&O::fadeSize, 8, 120),
                                   SwitchField(&O::fadeStrength, 12, 130),
                                   SwitchField(&O::pressureSize, 16, 210),
                                   SwitchField(&O::pressureStrength, 20, 220),
                                   BrushField(24, 5),
                                   ModeField(28),
                                   StrengthField(30, 128)};
constexpr OptionsRecord BlurOptions{.version = 257, .size = 32, .fields = kFields};
constexpr OptionsRecord SharpenToolOptions{
    .version = 257, .size = 32, .fields = kFields, .pressureFrame = 290};

constexpr StrokeRules kBlurRules{
    .neighbours = Neighbours::kRead, .repeatsAtRest = true, .countsWholeSeconds = true};
constexpr StrokeRules kSharpenRules{.neighbours = Neighbours::kReadAndRedrawn, .countsWholeSeconds = true};
} // namespace

const PaintTool kBlur{.code = FourCC("blur"),
                      .id = 16020,
                      .resource = 5220,
                      .shortcut = 'f',
                      .texts = kBlurTexts,
                      .sliderName = kPressureText,
                      .traits = kUsesBrushes,
                      .options = &BlurOptions,
                      .modes = &kFilterModes,
                      .contextMenu = ContextMenuKind::kFilterModes,
                      .begin = RunStroke<FocusStroke<BlurTileRows, Blurred>>,
                      .stroke = &kBlurRules,
                      .entry = StrokeEntry};

const PaintTool kSharpen{.code = FourCC("shrp"),
                         .id = 16140,
                         .resource = 5350,
                         .shortcut = 'r',
                         .texts = kSharpenTexts,
                         .sliderName = kPressureText,
                         .traits = kUsesBrushes,
                         .options = &SharpenToolOptions,
                         .modes = &kFilterModes,
                         .contextMenu = ContextMenuKind::kFilterModes,
                         .begin = RunStroke<FocusStroke<SharpenRows, Sharpened>>,
                         .stroke = &kSharpenRules,
                         .entry = StrokeEntry};
