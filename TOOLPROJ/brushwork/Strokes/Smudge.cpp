// The Smudge drags colour along like a finger, which takes on some of what it passes over.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/Rows.h"

namespace {
constexpr int32_t kWhole = 255 * 255; // full strength under the middle of the brush

WIDE_LOOPS void SmudgeRows(const ShortRect& tile, OutRows pixels, Rows finger, Rows mask, int32_t strength) {
    const int32_t columns = Width(tile);
    for (int32_t row = 0; row < Height(tile); ++row) {
        uint8_t* __restrict out = pixels.At(row, 0).data;
        const uint8_t *carried = finger.At(row, 0).data, *weights = mask.At(row, 0).data;
        for (int32_t i = 0; i < columns; ++i)
            out[i] = uint8_t(out[i] + strength * weights[i] * (carried[i] - out[i]) / kWhole);
    }
}

// A colour with another one laid over it, in part. Each counts by how much of it there is.
int32_t MixSeen(int32_t color, int32_t opacity, int32_t other, int32_t otherOpacity, int32_t part) {
    const int64_t added = int64_t(part) * otherOpacity, all = int64_t(kWhole - part) * opacity + added;
    return all ? int32_t(color + (other - color) * added / all) : other;
}

// Of a tile, in rows of kTileSide.
struct Opacities {
    const uint8_t *before, *after; // of its pixels
    const uint8_t* inFinger;

    Opacities Row(int32_t row) const {
        const int32_t start = row * kTileSide;
        return {before + start, after + start, inFinger + start};
    }
};

// For an image with transparency, whose pixels lie over white. The finger's colours don't, and take on
// theirs.
void SmudgeSeenRows(const ShortRect& tile, OutRows pixels, OutRows finger, const Opacities& opacities,
                    Rows mask, int32_t strength) {
    for (int32_t row = 0; row < Height(tile); ++row) {
        uint8_t *out = pixels.At(row, 0).data, *carried = finger.At(row, 0).data;
        const uint8_t* weights = mask.At(row, 0).data;
        const auto [before, after, inFinger] = opacities.Row(row);
        for (int32_t i = 0; i < Width(tile); ++i) {
            const int32_t color = WithoutWhite(out[i], before[i]);
            const int32_t mixed = MixSeen(color, before[i], carried[i], inFinger[i], strength * weights[i]);
            out[i] = uint8_t(kFull - after[i] + (after[i] * mixed + kFull / 2) / kFull);
            carried[i] = uint8_t(MixSeen(carried[i], inFinger[i], color, before[i], strength * kFull));
        }
    }
}

class SmudgeStroke : public Stroke {
    using Stroke::Stroke;

    // The transparency is one plane more, behind the colours.
    int32_t OpacityPlane() const { return record->inLayerPlanes; }
    int32_t CountCarried() const { return record->planes + (record->inTransparencyMask ? 1 : 0); }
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
        finger.resize(size_t(CountCarried() * Area(brush)));
        record->inputPadding = kEdgeReplication;
        // A rectangle at the very end of the coordinates wraps around, and is empty.
        const bool takesForeground = options.fingerPainting || IsEmpty(under);
        for (int32_t plane = 0; plane < CountCarried(); ++plane) {
            const OutRows carried = Finger(plane);
            if (takesForeground) {
                const bool isColor = plane < std::min<int32_t>(record->planes, kColorBytes);
                std::fill_n(carried.data, Area(brush), isColor ? record->foreColor[plane] : kFull);
                continue;
            }
            if (const Status status = AskForPlanes(*record, under, {}, plane)) return status;
            CopyRows(Height(brush), Width(brush), record->inData, record->inRowBytes, 1, carried.data,
                     carried.rowBytes, 1);
        }
        if (record->inTransparencyMask && !takesForeground) TakeOffWhite();
        return kNoError;
    }

    void TakeOffWhite() {
        const size_t area = size_t(Area(Extension().brushRect));
        const uint8_t* opacity = Finger(OpacityPlane()).data;
        for (size_t i = 0; i < area * size_t(record->planes); ++i)
            finger[i] = uint8_t(WithoutWhite(finger[i], opacity[i % area]));
    }

    Status Step() override {
        const Status status = finger.empty() ? PickUp() : kNoError;
        return status ? status : Stroke::Step();
    }

    OutRows FingerAt(const Dab& dab, const ShortRect& tile, int32_t plane) {
        return Finger(plane).At(tile.top - dab.whole.top, tile.left - dab.whole.left);
    }

    Status SmudgePlane(const Dab& dab, const ShortRect& tile, int32_t plane) {
        if (const Status status = AskForPlanes(*record, {}, tile, plane)) return status;
        const OutRows pixels = Output(*record), carried = FingerAt(dab, tile, plane);
        TileBuffer before;
        CopyRows(Height(tile), Width(tile), pixels.data, pixels.rowBytes, 1, before.data(), kTileSide, 1);
        SmudgeRows(tile, pixels, carried, dab.MaskAt(tile), dab.strength);
        ImageOps().MixRows(Height(tile), Width(tile), carried.data, carried.rowBytes, before.data(),
                           kTileSide, carried.data, carried.rowBytes, dab.strength);
        return kNoError;
    }

    Status SmudgeTile(const Dab& dab, const ShortRect& tile) {
        Status status = kNoError;
        for (int32_t plane = 0; plane < record->planes && !status; ++plane)
            status = SmudgePlane(dab, tile, plane);
        return status;
    }

    Status SmudgeSeenTile(const Dab& dab, const ShortRect& tile) {
        TileBuffer before, after, inFinger;
        const auto copy = [&](Rows from, OutRows to) {
            CopyRows(Height(tile), Width(tile), from.data, from.rowBytes, 1, to.data, to.rowBytes, 1);
        };
        const int32_t opacity = OpacityPlane();
        if (const Status status = AskForPlanes(*record, {}, tile, opacity)) return status;
        copy(Output(*record), {before.data(), kTileSide});
        copy(FingerAt(dab, tile, opacity), {inFinger.data(), kTileSide});
        if (const Status status = SmudgePlane(dab, tile, opacity)) return status;
        // With only some of the channels edited the transparency stays.
        if (!record->outTransparencyMask) copy({before.data(), kTileSide}, Output(*record));
        copy(Output(*record), {after.data(), kTileSide});
        const Opacities opacities{before.data(), after.data(), inFinger.data()};
        for (int32_t plane = 0; plane < record->planes; ++plane) {
            if (const Status status = AskForPlanes(*record, {}, tile, plane)) return status;
            SmudgeSeenRows(tile, Output(*record), FingerAt(dab, tile, plane), opacities, dab.MaskAt(tile),
                           dab.strength);
        }
        return kNoError;
    }

    Status PaintDab(const Dab& dab) override {
        return ForEachTilePart(dab.rect, [&](const ShortRect& tile) {
            return record->inTransparencyMask ? SmudgeSeenTile(dab, tile) : SmudgeTile(dab, tile);
        });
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
                             .subpixels = Subpixels::kWithinBrush,
                             .fadesFirstDab = false,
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
