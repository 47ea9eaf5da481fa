// The Bucket fills the area of similar colour around a click.
#include "TOOLPROJ/brushwork/Fills/SeedFill.h"
#include "TOOLPROJ/brushwork/Frame/Painting.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Select/SelectionChange.h"

namespace {
constexpr Status kClickOutside = -10000;
constexpr int32_t kOutsidePaintableArea = 2;

// A floating selection is filled in its own channels and coordinates.
class BucketFill {
public:
    BucketFill(const PaintContext& paint, const PaintToolOptions& options, PaintModeEngine mode)
        : paint(paint), info(paint.Info()), options(options), mode(mode),
          isFloating(info.selectionKind == kSelectionFloating),
          origin(isFloating ? info.floatPosition : ShortPoint{}), dissolve{info.dissolvePattern,
                                                                           int32_t(host->GetTimeSeconds())} {
        if (!isFloating && IsMaskChannelActive(paint.document))
            transparency = {GetPaintMaskChannel(paint.document),
                            host->GetTransparencyFillFlag(paint.document)};
    }

    Status Run(ShortPoint click, AnyBlock* step) {
        const int32_t row = click.v - origin.v, column = click.h - origin.h;
        if (!Contains(PaintableArea(), row, column)) return kClickOutside;
        Status status = TakeTargets();
        if (status || targets.empty()) return status;
        const PixelRect all = BoundsOf(targets[0].live);
        status = mask.New(all.bottom, all.right);
        if (!status) status = FindArea(row, column);
        if (status || IsEmpty(filled)) return status;
        const bool fillsTransparencyAlone = IsMatted() && targets[0].live == transparency.mask;
        status = PaintTiles();
        if (!status && fillsTransparencyAlone) status = LayColorsAnew();
        return status ? status : Keep(step);
    }

private:
    struct Target {
        int16_t index;
        ChannelRef live;
        OwnedChannel work; // takes the paint, so that a failure leaves the image as it was
    };

    PixelRect PaintableArea() const {
        if (!isFloating)
            return Wide(info.selectionKind == kSelectionMask ? info.selectionBounds : info.imageRect);
        return Intersection(PixelRect{0, 0, info.floatHeight, info.floatWidth},
                            Moved(info.imageRect, -origin.v, -origin.h));
    }

    Status TakeTargets() {
        const int32_t count = isFloating ? info.colorChannelCount : info.image->channelCount;
        for (int16_t i = 0; i < count; ++i) {
            if (!info.channels[i].targeted) continue;
            const ChannelRef live =
                isFloating ? info.channels[i].floatChannel : info.image->channels[i].channel;
            targets.push_back({i, live, {}});
            if (const Status status = targets.back().work.NewCopyOf(live)) return status;
            colorTargets += i < info.colorChannelCount;
        }
        return kNoError;
    }

    Status FindArea(int32_t row, int32_t column) {
        SeedFill fill{.bounds = PaintableArea(),
                      .x = column,
                      .y = row,
                      .compared = {},
                      .isBoundByOpacity = true,
                      .tolerance = options.tolerance,
                      .antiAlias = options.antiAlias != 0,
                      .fillValue = uint8_t(options.strength)};
        if (isFloating)
            for (const Target& target : targets)
                CompareColors(info, target.live, false, fill.compared.channels);
        else
            fill.compared = EditedChannels(paint.document);
        return SeedFillRegion(fill, mask, &filled);
    }

    // The passes' planes count the targets.
    std::vector<PaintPass> Passes() const {
        const bool hasAllColors = colorTargets == info.colorChannelCount;
        const PaintModeEngine alone = mode < kHue ? mode : kNormal;
        std::vector<PaintPass> passes = PassesOf(hasAllColors ? mode : alone, info.mode, colorTargets);
        for (size_t plane = size_t(colorTargets); plane < targets.size(); ++plane)
            passes.push_back({alone, int16_t(plane)});
        return passes;
    }

    Status PaintPlanes(const PaintPass& pass, const ShortRect& tile, Rows coverage) {
        const std::span<const Target> planes(&targets[size_t(pass.firstPlane)], size_t(pass.planes));
        std::array<uint8_t, 3 * sizeof(TileBuffer)> before, after;
        const OutRows source{before.data(), Width(tile) * pass.planes}, result{after.data(), source.rowBytes};
        uint8_t color[3];
        Status status = kNoError;
        for (int32_t i = 0; i < pass.planes && !status; ++i) {
            color[i] = info.channels[planes[size_t(i)].index].paintValue;
            status = ReadPixels(planes[size_t(i)].live, Wide(tile), source.At(0, i), pass.planes);
        }
        if (status) return status;

        const bool isMatted = pass.firstPlane < colorTargets && IsMatted();
        TileBuffer whole;
        // By itself the transparency is painted like any other plane.
        if (planes[0].live == transparency.mask && colorTargets)
            Combine(ImageOps().AddCoverageToAlphaRows, tile, source,
                    PaintedCoverage(pass.mode, tile, coverage, dissolve, whole), result);
        else
            status = PaintColorWithin(isMatted ? transparency : Transparency{}, pass.mode, pass, tile, source,
                                      coverage, result, color, dissolve);
        for (int32_t i = 0; i < pass.planes && !status; ++i)
            status = WritePixels(planes[size_t(i)].work, Wide(tile), result.At(0, i), pass.planes);
        return status;
    }

    bool IsMatted() const { return transparency.mask && !HasFixedColors(info.mode); }

    // The colours lie over white, and by another transparency they lie there anew. Where nothing is seen any
    // more they stay, so that they can come back.
    Status LayColorsAnew() {
        const ChannelRef now = targets[0].work;
        for (int16_t i = 0; i < info.colorChannelCount; ++i) {
            targets.push_back({i, info.image->channels[i].channel, {}});
            const ChannelRef live = targets.back().live;
            OwnedChannel& work = targets.back().work;
            Status status = work.NewCopyOf(live);
            if (!status)
                status = ForEachTilePart(Narrow(filled), [&](const ShortRect& tile) {
                    return LayTileAnew(tile, live, now, work);
                });
            if (status) return status;
        }
        return kNoError;
    }

    Status LayTileAnew(const ShortRect& tile, ChannelRef live, ChannelRef now, ChannelRef work) const {
        TileBuffer pixels, before, after;
        for (const auto& [channel, buffer] :
             {std::pair(live, &pixels), std::pair(transparency.mask, &before), std::pair(now, &after)})
            if (const Status status = ReadPixels(channel, Wide(tile), {buffer->data(), Width(tile)}))
                return status;
        for (size_t i = 0; i < size_t(Area(tile)); ++i) {
            if (!after[i] || after[i] == before[i]) continue;
            const int32_t color = before[i] ? WithoutWhite(pixels[i], before[i]) : pixels[i];
            pixels[i] = uint8_t(kFull - after[i] + (after[i] * color + kFull / 2) / kFull);
        }
        return WritePixels(work, Wide(tile), {pixels.data(), Width(tile)});
    }

    Status PaintTile(const ShortRect& tile, const std::vector<PaintPass>& passes) {
        TileBuffer weights, selected;
        const OutRows coverage{weights.data(), Width(tile)}, selection{selected.data(), Width(tile)};
        Status status = ReadPixels(mask, Wide(tile), coverage);
        if (!status && info.selectionKind == kSelectionMask && !info.selectionIsRect) {
            status = ReadPixels(info.selectionChannel, Wide(tile), selection);
            Combine(ImageOps().CombineMaskRows, tile, coverage, selection, coverage);
        }
        if (std::all_of(weights.data(), weights.data() + Area(tile),
                        [](uint8_t weight) { return weight == 0; }))
            return status;
        for (const PaintPass& pass : passes)
            if (!status) status = PaintPlanes(pass, tile, coverage);
        return status;
    }

    Status PaintTiles() {
        const std::vector<PaintPass> passes = Passes();
        const PaintProgress progress(paint, kBucket.texts.title);
        int32_t done = 0;
        return ForEachTilePart(Narrow(filled), [&](const ShortRect& tile) {
            const Status status = PaintTile(tile, passes);
            return status ? status : progress.Tell(done += int32_t(Area(tile)), int32_t(Area(filled)));
        });
    }

    Status Keep(AnyBlock* step) {
        const Status status =
            paint.utils->NewPaintUndoStep(paint.utils->undoPixels, sizeof(PixelUndoStep), step);
        if (status) return status;
        PixelUndoStep& undo = *Block<PixelUndoStep>(*step);
        undo.document = paint.document;
        undo.changed = Narrow(filled);
        undo.floating = isFloating;
        for (Target& target : targets) {
            Channels().ExchangeChannelContents(target.live, target.work);
            undo.live[undo.channelCount] = target.live;
            undo.old[undo.channelCount] = target.work.Release();
            undo.index[undo.channelCount++] = target.index;
            paint.session->MarkPaintChannelChanged(paint.document, target.index);
        }
        const ShortRect shown = Narrow(Moved(filled, origin.v, origin.h));
        (isFloating ? paint.session->UpdatePaintFloat : paint.session->InvalidatePaintRect)(paint.document,
                                                                                            &shown);
        return kNoError;
    }

    const PaintContext& paint;
    const ImageDocInfo& info;
    const PaintToolOptions& options;
    const PaintModeEngine mode;
    const bool isFloating;
    const ShortPoint origin;
    const DissolvePattern dissolve;
    Transparency transparency;
    std::vector<Target> targets; // the colours first
    int32_t colorTargets = 0;
    OwnedChannel mask;
    PixelRect filled{};
};

Status BucketFillAtPoint(PaintToolData& tool, const PaintBegin& press) {
    const PaintContext paint(press);
    const Status status = RunPaintChange(paint, [&](AnyBlock* step) {
        paint.utils->NamePaintChange(tool.propertyList);
        paint.utils->PreparePixelChange(paint.document);
        return BucketFill(paint, tool.options, ModeForImage(tool, press.imageMode))
            .Run({int16_t(press.point.v >> 16), int16_t(press.point.h >> 16)}, step);
    });
    if (status != kClickOutside) return status;
    paint.session->NotifyPaintRefused(paint.document, kOutsidePaintableArea);
    return kNoError;
}

constexpr OptionField kFields[] = {{&PaintToolOptions::tolerance, 0, 2, 16, 101, 0, 255},
                                   SwitchField(&PaintToolOptions::antiAlias, 4, 102),
                                   ModeField(8),
                                   StrengthField(10, 255)};
constexpr OptionsRecord BucketOptions{.version = 257, .size = 12, .fields = kFields};
} // namespace

const PaintTool kBucket{.code = FourCC("buck"),
                        .id = 16030,
                        .resource = 5230,
                        .shortcut = 'k',
                        .texts = kBucketTexts,
                        .sliderName = kOpacityText,
                        .traits = kForwards | kNeverShowsOutline | kKeepsPrompt,
                        .options = &BucketOptions,
                        .modes = &kPaintModes,
                        .contextMenu = ContextMenuKind::kPaintModes,
                        .begin = BucketFillAtPoint};
