#include "TOOLPROJ/brushwork/Frame/Painting.h"

#include "TOOLPROJ/kits/raster/Blend.h"

#include <cstring>

namespace {
using Ops = HostImageOps;

struct PlaneOperations {
    PaintRowsProc* Ops::*color;
    PaintRowsTableProc* Ops::*table;
    BlendRowsProc* Ops::*image;
};
// By mode, from Normal on. Dissolve takes more arguments.
constexpr PlaneOperations kPlaneOperations[] = {
    {&Ops::PaintRowsNormal, &Ops::PaintRowsNormalTable, &Ops::BlendRowsNormal},
    {&Ops::PaintRowsThreshold, &Ops::PaintRowsNormalTable, &Ops::BlendRowsThreshold},
    {},
    {&Ops::PaintRowsMultiply, &Ops::PaintRowsMultiplyTable, &Ops::BlendRowsMultiply},
    {&Ops::PaintRowsScreen, &Ops::PaintRowsScreenTable, &Ops::BlendRowsScreen},
    {&Ops::PaintRowsOverlay, &Ops::PaintRowsOverlayTable, &Ops::BlendRowsOverlay},
    {&Ops::PaintRowsSoftLight, &Ops::PaintRowsSoftLightTable, &Ops::BlendRowsSoftLight},
    {&Ops::PaintRowsHardLight, &Ops::PaintRowsHardLightTable, &Ops::BlendRowsHardLight},
    {&Ops::PaintRowsDarken, &Ops::PaintRowsDarkenTable, &Ops::BlendRowsDarken},
    {&Ops::PaintRowsLighten, &Ops::PaintRowsLightenTable, &Ops::BlendRowsLighten},
    {&Ops::PaintRowsDifference, &Ops::PaintRowsDifferenceTable, &Ops::BlendRowsDifference},
};

constexpr int16_t kColorPlanes = 3, kChromaPlanes = 2;

BlendRowsMasked* ColorOperation(const PaintPass& pass) {
    if (pass.planes == kChromaPlanes)
        return pass.mode == kHue ? BlendChromaHueRowsMasked : BlendChromaSaturationRowsMasked;
    BlendRowsMasked* const operations[] = {BlendHueRowsMasked, BlendSaturationRowsMasked,
                                           BlendColorRowsMasked, BlendLuminosityRowsMasked};
    return operations[pass.mode - kHue];
}
} // namespace

std::vector<PaintPass> PassesOf(PaintModeEngine mode, ImageMode imageMode, int32_t planes) {
    if (mode < kHue || planes < kColorPlanes || !SuitsImage(mode, imageMode)) {
        std::vector<PaintPass> passes;
        for (int32_t plane = 0; plane < planes; ++plane)
            passes.push_back({mode < kHue ? mode : kNormal, int16_t(plane)});
        return passes;
    }
    if (imageMode != kLabMode) return {{mode, 0, kColorPlanes}};
    if (mode == kLuminosity) return {{kNormal, 0}};
    if (mode == kColor) return {{kNormal, 1}, {kNormal, 2}};
    return {{mode, 1, kChromaPlanes}};
}

void PaintColor(const PaintPass& pass, const ShortRect& rect, Rows source, Rows coverage, OutRows result,
                const uint8_t* color, DissolvePattern dissolve) {
    const auto paint = [&](auto operation, auto... rest) {
        operation(Height(rect), Width(rect), source.data, source.rowBytes, coverage.data, coverage.rowBytes,
                  result.data, result.rowBytes, rest...);
    };
    if (pass.mode >= kHue) return paint(ColorOperation(pass), color);
    if (pass.mode == kDissolve)
        return paint(ImageOps().PaintRowsDissolve, *color, dissolve.seed, rect.left, rect.top,
                     dissolve.thresholds);
    paint(ImageOps().*kPlaneOperations[pass.mode - kNormal].color, *color);
}

void PaintFromTables(const PaintPass& pass, const ShortRect& rect, Rows source, Rows index, OutRows result,
                     const uint8_t* tables, uint8_t opacity, DissolvePattern dissolve) {
    const auto paint = [&](auto operation, auto... rest) {
        operation(Height(rect), Width(rect), source.data, source.rowBytes, index.data, index.rowBytes,
                  result.data, result.rowBytes, tables, rest...);
    };
    if (pass.planes == kChromaPlanes)
        return paint(pass.mode == kHue ? BlendChromaHueRowsTableOpacity
                                       : BlendChromaSaturationRowsTableOpacity,
                     tables + 256, opacity);
    if (pass.mode >= kHue) {
        BlendRowsTable* const operations[] = {BlendHueRowsTableOpacity, BlendSaturationRowsTableOpacity,
                                              BlendColorRowsTableOpacity, BlendLuminosityRowsTableOpacity};
        return paint(operations[pass.mode - kHue], opacity);
    }
    if (pass.mode == kDissolve)
        return paint(ImageOps().PaintRowsDissolveTable, opacity, dissolve.seed, rect.left, rect.top,
                     dissolve.thresholds);
    paint(ImageOps().*kPlaneOperations[pass.mode - kNormal].table, opacity);
}

void PaintImage(PaintModeEngine mode, const ShortRect& rect, Rows source, Rows coverage, Rows paint,
                OutRows result, DissolvePattern dissolve) {
    const auto blend = [&](auto operation, auto... rest) {
        operation(Height(rect), Width(rect), source.data, source.rowBytes, coverage.data, coverage.rowBytes,
                  paint.data, paint.rowBytes, result.data, result.rowBytes, rest...);
    };
    if (mode == kDissolve)
        blend(ImageOps().BlendRowsDissolve, dissolve.seed, rect.left, rect.top, dissolve.thresholds);
    else if (mode < kHue)
        blend(ImageOps().*kPlaneOperations[mode - kNormal].image);
}

Rows PaintedCoverage(PaintModeEngine mode, const ShortRect& tile, Rows coverage, DissolvePattern dissolve,
                     TileBuffer& whole) {
    if (mode != kThreshold && mode != kDissolve) return coverage;
    whole.fill(0);
    const OutRows painted{whole.data(), kTileSide};
    PaintColor({mode, 0}, tile, painted, coverage, painted, &kFull, dissolve);
    return painted;
}

void RestoreUncovered(const ShortRect& rect, int32_t planes, Rows source, Rows coverage, OutRows result) {
    for (int32_t row = 0; row < Height(rect); ++row)
        for (int32_t column = 0; column < Width(rect); ++column)
            if (*coverage.At(row, column).data == 0)
                std::memcpy(result.At(row, column * planes).data, source.At(row, column * planes).data,
                            size_t(planes));
}

Status LayColorUnder(ChannelRef mask, const PaintPass& pass, const ShortRect& rect, Rows source,
                     Rows coverage, OutRows result, const uint8_t* color) {
    return CompositeTileRectPlanes(mask, &rect, pass.planes, source.data, source.rowBytes, coverage.data,
                                   coverage.rowBytes, result.data, result.rowBytes, color);
}

Status PaintColorWithin(const Transparency& transparency, PaintModeEngine chosenMode, const PaintPass& pass,
                        const ShortRect& rect, Rows source, Rows coverage, OutRows result,
                        const uint8_t* color, DissolvePattern dissolve) {
    return PaintWithin(
        transparency, chosenMode >= kHue, pass, rect, source, coverage, result, color,
        [&](Rows pixels) { PaintColor(pass, rect, pixels, coverage, result, color, dissolve); });
}
