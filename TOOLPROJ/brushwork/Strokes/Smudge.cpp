// The Smudge drags colour along like a finger, which takes on some of what it passes over.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/Rows.h"

namespace {
WIDE_LOOPS void SmudgeRows(const ShortRect& tile, OutRows pixels, Rows finger, Rows mask, int32_t strength) {
    const int32_t columns = Width(tile);
    for (int32_t row = 0; row < Height(tile); ++row) {
        uint8_t* __restrict out = pixels.At(row, 0).data;
        const uint8_t *carried = finger.At(row, 0).data, *weights = mask.At(row, 0).data;
        for (int32_t i = 0; i < columns; ++i)
            out[i] = uint8_t(out[i] + strength * weights[i] * (carried[i] - out[i]) / (255 * 255));
    }
}

class SmudgeStroke : public Stroke {
    using Stroke::Stroke;

    OutRows Finger(int32_t plane) {
        const ShortRect& brush = Extension().brushRect;
        return {&finger[size_t(plane * Area(brush))], Width(brush)};
    }

    Status PickUp() {
        const FilterHostExtension& extension = Extension();
        const ShortRect& brush = extension.brushRect;
        const auto nearest = [](Fixed place) { return int32_t((int64_t(place) + kFixedOne / 2) >> 16); };
        const ShortRect under = Narrow(Moved(brush, nearest(extension.pointerV) - extension.brushHotSpotV,
                                             nearest(extension.pointerH) - extension.brushHotSpotH));
        finger.resize(size_t(record->planes * Area(brush)));
        record->inputPadding = kEdgeReplication;
        for (int32_t plane = 0; plane < record->planes; ++plane) {
            const OutRows carried = Finger(plane);
            // A rectangle at the very end of the coordinates wraps around, and is empty.
            if (options.fingerPainting || IsEmpty(under)) {
                std::fill_n(carried.data, Area(brush),
                            plane < kColorBytes ? record->foreColor[plane] : kFull);
                continue;
            }
            if (const Status status = AskForPlanes(*record, under, {}, plane)) return status;
            CopyRows(Height(brush), Width(brush), record->inData, record->inRowBytes, 1, carried.data,
                     carried.rowBytes, 1);
        }
        return kNoError;
    }

    Status Step() override {
        const Status status = finger.empty() ? PickUp() : kNoError;
        return status ? status : Stroke::Step();
    }

    Status SmudgeTile(const Dab& dab, const ShortRect& tile, int32_t plane) {
        if (const Status status = AskForPlanes(*record, {}, tile, plane)) return status;
        const OutRows pixels = Output(*record);
        const OutRows carried = Finger(plane).At(tile.top - dab.whole.top, tile.left - dab.whole.left);
        TileBuffer before;
        CopyRows(Height(tile), Width(tile), pixels.data, pixels.rowBytes, 1, before.data(), kTileSide, 1);
        SmudgeRows(tile, pixels, carried, dab.MaskAt(tile), dab.strength);
        ImageOps().MixRows(Height(tile), Width(tile), carried.data, carried.rowBytes, before.data(),
                           kTileSide, carried.data, carried.rowBytes, dab.strength);
        return kNoError;
    }

    Status PaintDab(const Dab& dab) override {
        Status status = kNoError;
        for (int32_t plane = 0; plane < record->planes && !status; ++plane)
            status = ForEachTilePart(dab.rect,
                                     [&](const ShortRect& tile) { return SmudgeTile(dab, tile, plane); });
        return status;
    }

    std::vector<uint8_t> finger; // plane after plane, each of the brush's size
};

using O = PaintToolOptions;
constexpr OptionField kFields[] = {SwitchField(&O::fingerPainting, 0, 100),
                                   FadeStepsField(8, 101),
                                   SwitchField(&O::fadeSize, 12, 103),
                                   SwitchField(&O::fadeStrength, 16, 102),
                                   SwitchField(&O::pressureSize, 20, 104),
                                   SwitchField(&O::pressureStrength, 24, 105),
                                   BrushField(28, 4),
                                   ModeField(32),
                                   StrengthField(34, 128)};
constexpr OptionsRecord SmudgeToolOptions{.version = 257, .size = 36, .fields = kFields};

constexpr StrokeRules kRules{.spacing = Spacing::kEveryStep,
                             .fadesFirstDab = false,
                             .subpixels = Subpixels::kWithinBrush,
                             .countsWholeSeconds = true};
} // namespace

const PaintTool kSmudge{.code = FourCC("smuj"),
                        .id = 16150,
                        .resource = 5360,
                        .shortcut = 'u',
                        .texts = kSmudgeTexts,
                        .sliderName = kPressureText,
                        .traits = kUsesBrushes | kForwards,
                        .options = &SmudgeToolOptions,
                        .modes = &kSmudgeModes,
                        .contextMenu = ContextMenuKind::kSmudgeModes,
                        .begin = RunStroke<SmudgeStroke>,
                        .stroke = &kRules,
                        .entry = StrokeEntry};
