// The graph in which curves are shown and edited: its coordinates and its drawing. The item's rectangle has a
// frame one pixel wide. In percent of ink both axes are reversed.
#pragma once

#include "TOOLPROJ/pixelfx/Adjust/Curves.h"

struct CurveGraph {
    ShortRect bounds; // of the item
    bool percent;

    CurvePoint PixelToCurveValue(ShortPoint pixel) const;
    ShortPoint CurveValueToPixel(CurvePoint value) const;

    // Where a dragged point goes for a value: evenly spread places, up to the frame.
    ShortPoint SnapTo(CurvePoint value) const;

    ShortRect Inside() const;
};

void DrawCurveGraph(HDC dc, const CurveGraph& graph, const CurveChannel& channel, int16_t mode);
