// How far each pixel of a blend has come on its way: 0 at the start point, 255 at the end point.
#pragma once

#include "TOOLPROJ/brushwork/Frame/LevelTables.h"
#include "TOOLPROJ/brushwork/Frame/Pixels.h"

// Bends the way so that its middle lies at so many percent.
LevelTable BuildSkewCurve(int32_t skew);

// The two points differ.
void FillLinearBlendIndex(ShortPoint start, ShortPoint end, const ShortRect& tile, OutRows index,
                          const LevelTable& curve);
// The start value holds for `offset` percent of the radius. Estimated distances are cheaper, and a little
// off.
void FillRadialBlendIndex(ShortPoint start, ShortPoint end, const ShortRect& tile, OutRows index,
                          int32_t offset, const LevelTable& curve, bool estimates);
