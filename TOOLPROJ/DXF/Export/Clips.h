// The format has no clips, so shapes are cut to them as they are written. Texts stay whole, or are left out.
//
// The host sends a clip as DrawWithin does: its begin, its shapes with kDrawClip, what lies in it, its end.
#pragma once

#include "Core/API/Drawing.h"

#include <vector>

using PagePolygon = std::vector<ZVFixedPoint>;

// Procedures of the view.
int32_t DxfBeginClipProc();
int32_t DxfEndClipProc();

// To the clip that has begun last. What lies within an even number of the parts isn't in it.
void AddToClip(const std::vector<PagePolygon>& parts);

bool IsClipped();

// What of the parts lies within all clips: of areas the edges, closed by a last point that is the first.
std::vector<PagePolygon> CutToClips(const std::vector<PagePolygon>& parts, bool areAreas);
