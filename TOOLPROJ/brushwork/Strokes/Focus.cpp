// Blur and Sharpen: each dab works out its pixels anew from their eight neighbours.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"

namespace {
// The source has one readable pixel all around.
using FocusRows = void(const ShortRect& rect, Rows source, OutRows result, uint8_t strength);

// Moves each pixel towards what the kernel makes of it, the four beside it and the four at its corners.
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
            out[i] = uint8_t(here[i] + (strength * (kernel(here[i], sides, corners) - here[i]) + 128) / 255);
        }
    }
}

WIDE_LOOPS void BlurTileRows(const ShortRect& rect, Rows source, OutRows result, uint8_t strength) {
    FilterRows(rect, source, result, strength, [](int32_t pixel, int32_t sides, int32_t corners) {
        return (4 * pixel + 2 * sides + corners + 8) >> 4;
    });
}

WIDE_LOOPS void SharpenRows(const ShortRect& rect, Rows source, OutRows result, uint8_t strength) {
    if (OfferToHost(&HostBitmapOps::SharpenRows, Height(rect), Width(rect), source.data, source.rowBytes,
                    result.data, result.rowBytes, strength))
        return;
    FilterRows(rect, source, result, strength, [](int32_t pixel, int32_t sides, int32_t corners) {
        return std::clamp((16 * pixel - sides - corners + 4) >> 3, 0, 255);
    });
}

template <FocusRows* filter> class FocusStroke : public Stroke {
    using Stroke::Stroke;

    Status PaintDab(const Dab& dab) override {
        filtered.resize(size_t(Area(dab.rect)));
        const OutRows result{filtered.data(), Width(dab.rect)};
        for (int32_t plane = 0; plane < record->planes; ++plane) {
            if (const Status status = AskForPlanes(*record, {}, Narrow(Grown(dab.rect, 1)), plane))
                return status;
            const OutRows pixels = Output(*record).At(1, 1);
            filter(dab.rect, pixels, result, dab.strength);
            PaintImage(mode, dab.rect, pixels, dab.MaskAt(dab.rect), result, pixels);
        }
        return kNoError;
    }

    std::vector<uint8_t> filtered;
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

constexpr StrokeRules kBlurRules{.repeatsAtRest = true, .readsNeighbours = true, .countsWholeSeconds = true};
constexpr StrokeRules kSharpenRules{
    .readsNeighbours = true, .countsWholeSeconds = true, .redrawsNeighbours = true};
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
                      .begin = RunStroke<FocusStroke<BlurTileRows>>,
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
                         .begin = RunStroke<FocusStroke<SharpenRows>>,
                         .stroke = &kSharpenRules,
                         .entry = StrokeEntry};
