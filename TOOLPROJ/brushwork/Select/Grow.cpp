// Grow and Similar: more pixels of the colours that are selected, within the Wand's tolerance.
#include "TOOLPROJ/brushwork/Fills/SeedFill.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Select/Commands.h"
#include "TOOLPROJ/kits/raster/Tiles.h"

namespace {
int32_t GetWandTolerance() {
    const ListenerRef wand = host->FindToolboxTool(kWand.code);
    return wand ? ToolData(wand).options.tolerance : 0;
}

// Calls visit(tile, selected) for the tiles of the selection's bounds; a byte of `selected` isn't 0 where the
// pixel counts as selected.
template <class Visit> Status ForEachSelectedTile(const ImageDocInfo& info, Visit visit) {
    const uint8_t threshold = info.selectsFaint ? 0 : 128;
    return ForEachTilePart(info.selectionBounds, [&](const ShortRect& tile) {
        TileBuffer pixels;
        if (const Status status = ReadPixels(info.selectionChannel, Wide(tile), {pixels.data(), Width(tile)}))
            return status;
        const std::span<uint8_t> selected(pixels.data(), size_t(Area(tile)));
        for (uint8_t& pixel : selected) pixel = pixel > threshold;
        return visit(tile, selected);
    });
}

// One region, with every selected pixel as a seed.
Status RangeSeedFill(const ImageDocInfo& info, const ComparedChannels& compared, const ChannelRanges& ranges,
                     ChannelRef mask) {
    const auto judge = [&](const PixelRect& rect, uint8_t* states) {
        const Status status = MarkPixelsInRanges(compared, ranges, rect, states);
        for (uint8_t& state : std::span(states, size_t(Area(rect))))
            state = state ? Region::kOpen : Region::kTooFar;
        return status;
    };
    Region region(Wide(info.imageRect), judge, false);
    const Status status =
        ForEachSelectedTile(info, [&](const ShortRect& tile, std::span<const uint8_t> selected) {
            Status failure = kNoError;
            for (int32_t i = 0; size_t(i) < selected.size() && !failure; ++i)
                if (selected[size_t(i)])
                    failure = region.Spread(tile.left + i % Width(tile), tile.top + i / Width(tile));
            return failure;
        });
    PixelRect marked;
    return status ? status : region.Write(mask, kFull, &marked);
}

Status SelectByColorRange(const PaintContext& paint, bool similar, ChannelRef mask) {
    const ImageDocInfo& info = paint.Info();
    if (!info.selectionChannel) return kNoError;
    const ComparedChannels compared = EditedChannels(paint.document);
    ChannelRanges ranges;
    bool isAnySelected = false;
    const Status status =
        ForEachSelectedTile(info, [&](const ShortRect& tile, std::span<const uint8_t> selected) {
            isAnySelected |= std::ranges::count(selected, 0) < std::ssize(selected);
            return MeasureChannelRanges(compared, Wide(tile), selected, ranges);
        });
    if (status || !isAnySelected) return status;
    WidenChannelRanges(compared, ranges, GetWandTolerance());
    return similar ? SelectSimilarTiles(compared, ranges, mask) : RangeSeedFill(info, compared, ranges, mask);
}
} // namespace

Status GrowSimilarSelection(const PaintContext& paint, bool similar) {
    constexpr int32_t kUndoGrow = 5127, kRedoGrow = 5129; // those of Similar follow each
    const Status status = RunPaintChange(paint, [&](AnyBlock* step) {
        host->SetUndoTexts(LoadResString(kUndoGrow + similar), LoadResString(kRedoGrow + similar));
        return CommitNewMask(paint, kNewSelection, step,
                             [&](ChannelRef mask) { return SelectByColorRange(paint, similar, mask); });
    });
    paint.session->RefreshSelectionEdges(paint.document);
    return status;
}
