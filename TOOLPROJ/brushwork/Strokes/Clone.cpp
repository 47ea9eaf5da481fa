#include "TOOLPROJ/brushwork/Strokes/Clone.h"

#include "TOOLPROJ/kits/raster/Bits.h"

namespace {
// The image's own channels keep the pixels from before the stroke until it ends. One-bit pixels begin at the
// same bit as in the image.
Status ReadSource(const FilterRecord& record, int32_t channelIndex, const PixelRect& area,
                  TileBuffer& pixels) {
    const ImageRef image = host->GetImageDocInfo(record.hostProc->documentRef)->image;
    const ChannelRef channel = image->channels[channelIndex].channel;
    if (record.imageMode == kBitmapMode)
        return Channels().ReadChannelBits(channel, &area, pixels.data(), kTileSide, area.left);
    return Channels().ReadChannelRect(channel, &area, pixels.data(), kTileSide, 1);
}

void CloneBits(const FilterRecord& record, const ClonePaint& paint, const ShortRect& rect, Rows source,
               int32_t sourceLeft) {
    const auto select = [&](auto operation, auto... rest) {
        operation(Height(rect), Width(rect), record.inData, record.inRowBytes, rect.left,
                  Coverage(record).data, Coverage(record).rowBytes, source.data, source.rowBytes, sourceLeft,
                  record.outData, record.outRowBytes, rect.left, rest...);
    };
    if (paint.mode == kDissolve)
        select(DissolveSelectBitRows, paint.dissolve.seed, rect.left, rect.top, paint.dissolve.thresholds);
    else
        select(MaskSelectBitRows);
}
} // namespace

Status CloneApplyTile(FilterRecord& record, const ClonePaint& paint, const ShortRect& tile) {
    const int32_t down = paint.down + record.floatCoord.v, right = paint.right + record.floatCoord.h;
    const PixelRect from = Intersection(Moved(Intersection(tile, record.filterRect), down, right),
                                        PixelRect{0, 0, record.wholeSize.v, record.wholeSize.h});
    if (IsEmpty(from)) return kNoError;
    const ShortRect rect = Narrow(Moved(from, -down, -right));
    record.hostProc->paintRect = rect;

    TileBuffer sourcePixels, sourceOpacity, opaqueCoverage;
    const OutRows source{sourcePixels.data(), kTileSide}, opacity{sourceOpacity.data(), kTileSide},
        opaque{opaqueCoverage.data(), kTileSide};
    const Transparency transparency = TransparencyOf(record);
    const ChannelRef sourceMask =
        record.isFloating ? GetPaintMaskChannel(record.hostProc->documentRef) : transparency.mask;
    // What is transparent at the source isn't copied, nor the white under its colours.
    if (sourceMask) {
        const ShortRect painted = transparency.isPainted ? rect : ShortRect{};
        Status status = ReadPixels(sourceMask, from, opacity);
        if (!status) status = AskForPlanes(record, painted, painted, record.outLayerPlanes);
        if (status) return status;
        Combine(ImageOps().CombineMaskRows, rect, opacity, Coverage(record), opaque);
        TileBuffer whole;
        if (transparency.isPainted)
            Combine(ImageOps().AddCoverageToAlphaRows, rect, Input(record),
                    PaintedCoverage(paint.mode, rect, opaque, paint.dissolve, whole), Output(record));
    }
    const bool isOverWhite = sourceMask && !HasFixedColors(record.imageMode);

    for (int32_t plane = 0; plane < CountColorPlanes(record); ++plane) {
        Status status = ReadSource(record, record.hostProc->planeChannelIds[plane], from, sourcePixels);
        if (!status) status = AskForPlanes(record, rect, rect, plane);
        if (status) return status;
        if (record.imageMode == kBitmapMode) {
            CloneBits(record, paint, rect, source, from.left);
            continue;
        }
        const bool isColor = IsColorPlane(record, plane);
        if (isOverWhite && isColor) Combine(ImageOps().UnmatteRows, rect, source, opacity, source);
        const Rows coverage = sourceMask && isColor ? opaque : Coverage(record);
        status = PaintUnmatted(
            FixedMaskOf(record), rect, 1, Input(record), coverage, Output(record), [&](Rows in) {
                PaintImage(paint.mode, rect, in, coverage, source, Output(record), paint.dissolve);
            });
        if (status) return status;
    }
    return kNoError;
}
