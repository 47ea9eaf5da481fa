// A blend between two points, painted tile by tile.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Exchange.h"
#include "TOOLPROJ/brushwork/Frame/LevelTables.h"
#include "TOOLPROJ/brushwork/Frame/Options.h"

enum BlendColorKind { kTwoColors = 1, kClockwiseSpectrum, kCounterclockwiseSpectrum };

class BlendRendering {
public:
    BlendRendering(const FilterRecord& record, const PaintToolOptions& options, PaintModeEngine mode);

    Status RenderBlendTile(FilterRecord& record, const ShortRect& tile, ShortPoint start,
                           ShortPoint end) const;

private:
    void BuildBlendColorTables(const FilterRecord& record);
    void BuildSpectrum(const FilterRecord& record);
    Status RaiseTransparency(FilterRecord& record, const ShortRect& tile, Rows coverage) const;
    Status PaintPlanes(FilterRecord& record, const PaintPass& pass, const ShortRect& tile, Rows index) const;

    const PaintToolOptions& options;
    const PaintModeEngine mode;
    const DissolvePattern dissolve;
    const LevelTable skewCurve, opacityRamp;
    std::array<uint8_t, size_t(kColorBytes) * 256> colorTables{}; // plane after plane
};
