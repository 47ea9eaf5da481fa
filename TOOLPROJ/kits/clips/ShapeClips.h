// For formats without clips: shapes are cut to them as they are written.
//
// The host sends a clip as DrawWithin does: BeginViewClip, its shapes with kDrawClip, what lies in it,
// EndViewClip.
#pragma once

#include "Core/API/Drawing.h"

#include <optional>
#include <vector>

using PagePolygon = std::vector<ZVFixedPoint>;

class ShapeClips {
public:
    void Begin() { clips.emplace_back(); }
    void End();
    size_t Count() const { return clips.size(); }
    bool AreThere() const { return !clips.empty(); }

    // To the clip that has begun last. What lies within an even number of the parts isn't in it, unless they
    // may overlap, as the pieces of a line's stroke do.
    void Add(const std::vector<PagePolygon>& parts, bool mayOverlap = false);

    // What of the parts lies within all clips: of areas the edges, closed by a last point that is the first.
    // Areas that may overlap become one; otherwise what lies in two of them is a hole.
    std::vector<PagePolygon> Cut(const std::vector<PagePolygon>& parts, bool areAreas,
                                 bool mayOverlap = false) const;

    // What all clips leave of the page; there is one at least.
    std::vector<PagePolygon> Opening() const { return Cut(clips.front().inside, true, true); }

private:
    struct Clip {
        std::vector<PagePolygon> inside;
        std::vector<PagePolygon> reach; // the same, with the lines that run along its edge
    };
    std::vector<Clip> clips; // the innermost last
};

// What parts fill together that lie over each other, for whoever would leave a hole there. Closed as Cut does
// it; none when it makes no difference.
std::optional<std::vector<PagePolygon>> UniteOverlapping(const std::vector<PagePolygon>& parts);
