#include "TOOLPROJ/brushwork/Strokes/Compositor.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/Bits.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"

namespace {
using Color = std::array<uint8_t, kMostImageChannels>;

void EraseAlphaRows(int32_t rows, int32_t columns, const uint8_t* source, int32_t sourceRowBytes,
                    const uint8_t* mask, int32_t maskRowBytes, uint8_t* result, int32_t resultRowBytes) {
    if (OfferToHost(&HostBitmapOps::EraseAlphaRows, rows, columns, source, sourceRowBytes, mask, maskRowBytes,
                    result, resultRowBytes))
        return;
    for (int32_t row = 0; row < rows;
         ++row, source += sourceRowBytes, mask += maskRowBytes, result += resultRowBytes)
        for (int32_t i = 0; i < columns; ++i) result[i] = uint8_t(Over255((kFull - mask[i]) * source[i]));
}

Color ColorOf(const FilterRecord& record, bool erases, bool erasesTransparency) {
    constexpr uint8_t kNeutralChroma = 128;
    Color color;
    color.fill(erases ? kFull : 0);
    if (!erasesTransparency) std::copy_n(record.foreColor, kColorBytes, color.begin());
    if (erasesTransparency && record.imageMode == kLabMode) color[1] = color[2] = kNeutralChroma;
    return color;
}

void CompositeStrokeTileBitmap(const FilterRecord& record, const StrokePaint& paint, const ShortRect& tile,
                               Rows coverage, uint8_t color) {
    if (paint.mode == kDissolve)
        DissolvePaintBitRows(Height(tile), Width(tile), coverage.data, coverage.rowBytes, record.outData,
                             record.outRowBytes, tile.left, color, paint.dissolve.seed, tile.left, tile.top,
                             paint.dissolve.thresholds);
    else
        PaintBitsFromMask(Height(tile), Width(tile), coverage.data, coverage.rowBytes, record.outData,
                          record.outRowBytes, tile.left, color);
}
} // namespace

Status CompositeStrokeTile(FilterRecord& record, const StrokePaint& paint, const ShortRect& tile) {
    record.autoMask = false;
    TileBuffer selected;
    const OutRows limited{selected.data(), Width(tile)};
    const auto whole = [&] { return Rows(Coverage(record)); };
    const auto coverage = [&] { return record.haveMask ? Rows(limited) : whole(); };
    Status status = record.haveMask ? LimitToSelection(record, tile, whole, limited) : kNoError;
    if (status) return status;

    if (record.imageMode == kBitmapMode) {
        const auto paintPlane = [&](int32_t plane, uint8_t color) {
            status = AskForPlanes(record, tile, tile, plane);
            if (!status) CompositeStrokeTileBitmap(record, paint, tile, coverage(), color);
        };
        if (record.outTransparencyMask) {
            // Half transparent pixels, as at soft edges, stay what they are until their bit changes.
            const uint8_t opacity = paint.erases ? 0 : kFull;
            paintPlane(record.outLayerPlanes, kFull - opacity);
            if (!status) status = AskForPlanes(record, {}, {}, 0); // stores them
            if (!status) paintPlane(record.outLayerPlanes, opacity);
        }
        if (!status && !(record.outTransparencyMask && paint.erases)) paintPlane(0, record.foreColor[0]);
        return status;
    }

    const Transparency transparency = TransparencyOf(record);
    if (transparency.isPainted) {
        status = AskForPlanes(record, tile, tile, record.outLayerPlanes);
        if (status) return status;
        TileBuffer whole;
        Combine(paint.erases ? EraseAlphaRows : ImageOps().AddCoverageToAlphaRows, tile, Input(record),
                PaintedCoverage(paint.mode, tile, coverage(), paint.dissolve, whole), Output(record));
    }

    const Color color = ColorOf(record, paint.erases, paint.erases && transparency.isPainted);
    std::vector<PaintPass> passes = PassesOf(paint.mode, record.imageMode, CountColorPlanes(record));
    constexpr int16_t kBlackPlane = 3;
    if (paint.mode == kLuminosity && record.imageMode == kCmykMode && passes[0].planes > 1)
        passes.push_back({kNormal, kBlackPlane});
    for (const PaintPass& pass : passes) {
        status = AskForPlanes(record, tile, tile, pass.firstPlane, pass.planes);
        if (!status)
            status =
                PaintColorWithin(TransparencyOfPlanes(record), paint.mode, pass, tile, Input(record),
                                 coverage(), Output(record), &color[size_t(pass.firstPlane)], paint.dissolve);
        if (status) break;
    }
    return status;
}
