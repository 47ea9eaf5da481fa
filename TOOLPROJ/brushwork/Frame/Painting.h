// Paint laid on the pixels of one tile, in each mode.
#pragma once

#include "TOOLPROJ/brushwork/Frame/PaintModes.h"
#include "TOOLPROJ/brushwork/Frame/Pixels.h"
#include "TOOLPROJ/kits/raster/Tiles.h"

#include <vector>

// Planes that are painted in one go, interleaved.
struct PaintPass {
    PaintModeEngine mode;
    int16_t firstPlane;
    int16_t planes = 1;
};
// One for each plane, except in the modes that need a whole colour.
std::vector<PaintPass> PassesOf(PaintModeEngine mode, ImageMode imageMode, int32_t planes);

struct DissolvePattern {
    const uint8_t* thresholds = nullptr;
    int32_t seed = 0;
};

// One colour, a byte for each plane of the pass, through a coverage.
void PaintColor(const PaintPass& pass, const ShortRect& rect, Rows source, Rows coverage, OutRows result,
                const uint8_t* color, DissolvePattern dissolve);
// The colours that an index picks from tables, 256 bytes for each plane of the pass, at one opacity.
void PaintFromTables(const PaintPass& pass, const ShortRect& rect, Rows source, Rows index, OutRows result,
                     const uint8_t* tables, uint8_t opacity, DissolvePattern dissolve);
// One plane of other pixels through a coverage. The modes that need a whole colour paint nothing here.
void PaintImage(PaintModeEngine mode, const ShortRect& rect, Rows source, Rows coverage, Rows paint,
                OutRows result, DissolvePattern dissolve = {});

// What of a coverage such paint leaves. Modes that take whole pixels cover them wholly or not at all; the
// buffer is for those.
Rows PaintedCoverage(PaintModeEngine mode, const ShortRect& tile, Rows coverage, DissolvePattern dissolve,
                     TileBuffer& whole);

void RestoreUncovered(const ShortRect& rect, int32_t planes, Rows source, Rows coverage, OutRows result);

// Calls paint(pixels) with the source taken off the white that a transparent image's colours lie over, and
// lays the result over white again; without a mask it gets the source as it is. The way there and back
// rounds, so what a coverage (it may be null) doesn't reach is put back.
template <class Paint>
Status PaintUnmatted(ChannelRef mask, const ShortRect& rect, int32_t planes, Rows source, Rows coverage,
                     OutRows result, Paint paint) {
    if (!mask) {
        paint(source);
        return kNoError;
    }
    Status status =
        UnmatteTileRect(mask, &rect, planes, source.data, source.rowBytes, result.data, result.rowBytes);
    if (status) return status;
    paint(Rows(result));
    status = MatteTileRect(mask, &rect, planes, result.data, result.rowBytes, result.data, result.rowBytes);
    if (coverage.data) RestoreUncovered(rect, planes, source, coverage, result);
    return status;
}

// The colour of a single pixel, which lies over white as far as it is transparent.
inline int32_t WithoutWhite(int32_t pixel, int32_t opacity) {
    return opacity ? std::clamp(((pixel + opacity - kFull) * kFull + opacity / 2) / opacity, 0, 255) : 0;
}

// How a pass meets the image's transparency.
struct Transparency {
    ChannelRef mask;        // 0 when there is none
    bool isPainted = false; // it grows with the paint; otherwise the colours change within it
};

// Where the transparency grows, the modes that need a whole colour find the paint under the pixels.
Status LayColorUnder(ChannelRef mask, const PaintPass& pass, const ShortRect& rect, Rows source,
                     Rows coverage, OutRows result, const uint8_t* color);

// Calls paint(pixels) for an image with any transparency. `laysUnder` is for the modes that need a whole
// colour.
template <class Paint>
Status PaintWithin(const Transparency& transparency, bool laysUnder, const PaintPass& pass,
                   const ShortRect& rect, Rows source, Rows coverage, OutRows result, const uint8_t* color,
                   Paint paint) {
    if (!transparency.isPainted)
        return PaintUnmatted(transparency.mask, rect, pass.planes, source, coverage, result, paint);
    if (laysUnder)
        if (const Status status =
                LayColorUnder(transparency.mask, pass, rect, source, coverage, result, color))
            return status;
    paint(laysUnder ? Rows(result) : source);
    return kNoError;
}

// One colour. `chosenMode` is what the passes were made for.
Status PaintColorWithin(const Transparency& transparency, PaintModeEngine chosenMode, const PaintPass& pass,
                        const ShortRect& rect, Rows source, Rows coverage, OutRows result,
                        const uint8_t* color, DissolvePattern dissolve);
