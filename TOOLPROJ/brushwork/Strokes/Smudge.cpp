// The Smudge drags colour along like a finger, which takes on some of what it passes over.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/Rows.h"

#include <cstdlib>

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

WIDE_LOOPS void TakeOnRows(const ShortRect& tile, OutRows finger, Rows passed, int32_t share,
                           int32_t rounding) {
    const int32_t columns = Width(tile);
    for (int32_t row = 0; row < Height(tile); ++row) {
        uint8_t* __restrict carried = finger.At(row, 0).data;
        const uint8_t* pixels = passed.At(row, 0).data;
        for (int32_t i = 0; i < columns; ++i)
            carried[i] = uint8_t(((kFull - share) * carried[i] + share * pixels[i] + rounding) / kFull);
    }
}

// A colour with another one laid over it, in part. Each counts by how much of it there is.
int32_t MixSeen(int32_t color, int32_t opacity, int32_t other, int32_t otherOpacity, int32_t part,
                int32_t rounding = kFull / 2) {
    const int64_t kept = int64_t(kWhole - part) * opacity, added = int64_t(part) * otherOpacity,
                  all = kept + added;
    return all ? int32_t((color * kept + other * added + all * rounding / kFull) / all) : other;
}

// The colour of a pixel that lies over white. What is almost transparent tells it but roughly: when it may be
// the finger's, it is.
int32_t ColorOf(int32_t pixel, int32_t opacity, int32_t carried) {
    const int32_t difference = (pixel + opacity - kFull) * kFull - carried * opacity;
    return std::abs(difference) < kFull ? carried : WithoutWhite(pixel, opacity);
}

// Of the pixels of a tile, in rows of kTileSide.
struct Opacities {
    TileBuffer before, after, inFinger;
    bool isFixed; // what is there stays, and only changes its colour
};

// For an image with transparency, whose pixels lie over white. The finger's colours don't, and take on
// theirs.
void SmudgeSeenRows(const ShortRect& tile, OutRows pixels, OutRows finger, const Opacities& opacities,
                    Rows mask, int32_t strength, int32_t rounding) {
    for (int32_t row = 0; row < Height(tile); ++row) {
        uint8_t *out = pixels.At(row, 0).data, *carried = finger.At(row, 0).data;
        const uint8_t* weights = mask.At(row, 0).data;
        for (int32_t i = 0; i < Width(tile); ++i) {
            const size_t place = size_t(row * kTileSide + i);
            const int32_t before = opacities.before[place], after = opacities.after[place],
                          inFinger = opacities.inFinger[place];
            const int32_t color = ColorOf(out[i], before, carried[i]), part = strength * weights[i];
            const int32_t mixed = opacities.isFixed
                                      ? MixSeen(color, kFull, carried[i], kFull, part * inFinger / kFull)
                                      : MixSeen(color, before, carried[i], inFinger, part);
            out[i] = uint8_t(kFull - after + (after * mixed + kFull / 2) / kFull);
            carried[i] =
                uint8_t(MixSeen(carried[i], inFinger, color, before, (kFull - strength) * kFull, rounding));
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
        const ShortRect& brush = Extension().brushRect;
        const ShortRect under = Narrow(BrushAtPointer());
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
            if (IsColorPlane(*record, int32_t(i / area)))
                finger[i] = uint8_t(WithoutWhite(finger[i], opacity[i % area]));
    }

    Status Step() override {
        const Status status = finger.empty() ? PickUp() : kNoError;
        return status ? status : Stroke::Step();
    }

    // A smaller dab is painted with the middle of the finger.
    OutRows FingerAt(const ShortRect& tile, int32_t plane) {
        const PixelRect brush = BrushAtPointer();
        return Finger(plane).At(tile.top - brush.top, tile.left - brush.left);
    }

    Status SmudgePlane(const Dab& dab, const ShortRect& tile, int32_t plane) {
        if (const Status status = AskForPlanes(*record, {}, tile, plane)) return status;
        const OutRows pixels = Output(*record), carried = FingerAt(tile, plane);
        TileBuffer before;
        CopyRows(Height(tile), Width(tile), pixels.data, pixels.rowBytes, 1, before.data(), kTileSide, 1);
        SmudgeRows(tile, pixels, carried, dab.MaskAt(tile), dab.strength);
        TakeOnRows(tile, carried, {before.data(), kTileSide}, kFull - dab.strength, rounding);
        return kNoError;
    }

    Status SmudgeTile(const Dab& dab, const ShortRect& tile) {
        Status status = kNoError;
        for (int32_t plane = 0; plane < record->planes && !status; ++plane)
            status = SmudgePlane(dab, tile, plane);
        return status;
    }

    Status SmudgeSeenTile(const Dab& dab, const ShortRect& tile) {
        Opacities opacities;
        const auto copy = [&](Rows from, OutRows to) {
            CopyRows(Height(tile), Width(tile), from.data, from.rowBytes, 1, to.data, to.rowBytes, 1);
        };
        const auto keep = [&](Rows from, TileBuffer& buffer) { copy(from, {buffer.data(), kTileSide}); };
        int32_t plane = OpacityPlane();
        if (const Status status = AskForPlanes(*record, {}, tile, plane)) return status;
        keep(Output(*record), opacities.before);
        keep(FingerAt(tile, plane), opacities.inFinger);
        if (const Status status = SmudgePlane(dab, tile, plane)) return status;
        opacities.isFixed = !record->outTransparencyMask;
        if (opacities.isFixed) copy({opacities.before.data(), kTileSide}, Output(*record));
        keep(Output(*record), opacities.after);
        for (plane = 0; plane < record->planes; ++plane) {
            if (!IsColorPlane(*record, plane)) {
                if (const Status status = SmudgePlane(dab, tile, plane)) return status;
                continue;
            }
            if (const Status status = AskForPlanes(*record, {}, tile, plane)) return status;
            SmudgeSeenRows(tile, Output(*record), FingerAt(tile, plane), opacities, dab.MaskAt(tile),
                           dab.strength, rounding);
        }
        return kNoError;
    }

    Status PaintDab(const Dab& dab) override {
        constexpr int32_t kStep = 157; // spreads them evenly
        rounding = (rounding + kStep) % kFull;
        return ForEachTilePart(dab.rect, [&](const ShortRect& tile) {
            return record->inTransparencyMask ? SmudgeSeenTile(dab, tile) : SmudgeTile(dab, tile);
        });
    }

    std::vector<uint8_t> finger; // plane after plane, each of the brush's size
    // Of what the finger takes on, in 1/255. It differs from dab to dab: otherwise a trace of a colour would
    // never leave the finger, or leave it too soon.
    int32_t rounding = 0;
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
