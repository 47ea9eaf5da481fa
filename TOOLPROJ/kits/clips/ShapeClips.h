// For formats without clips: shapes are cut to them as they are written.
//
// The host sends a clip as DrawWithin does: BeginViewClip, its shapes with kDrawClip, what lies in it,
// EndViewClip.
#pragma once

#include "Core/API/Drawing.h"

#include <vector>

using PagePolygon = std::vector<ZVFixedPoint>;

class ShapeClips {
public:
    void Begin() { clips.emplace_back(); }
    void End();
    bool AreThere() const { return !clips.empty(); }

    // To the clip that has begun last. What lies within an even number of the parts isn't in it.
    void Add(const std::vector<PagePolygon>& parts, bool mayOverlap = false);

    // What of the parts lies within all clips: of areas the edges, closed by a last point that is the first.
    // Areas that may overlap become one; otherwise what lies in two of them is a hole.
    std::vector<PagePolygon> Cut(const std::vector<PagePolygon>& parts, bool areAreas,
                                 bool mayOverlap = false) const;

private:
    std::vector<std::vector<PagePolygon>> clips; // the innermost last
};
