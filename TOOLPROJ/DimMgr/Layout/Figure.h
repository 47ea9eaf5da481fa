// A dimension as it is drawn: lines and arcs that leave a gap for its text.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/TextBlock.h"

#include <array>
#include <vector>

namespace measure {

// The defining points of a dimension; each kind names those that it uses.
using Points = std::array<Point, 18>;

enum Arrows { kNoArrows = 0, kArrowAtEnd = 1, kArrowAtStart = 2, kBothArrows = 3 };
enum TextSide { kEndsAtAnchor = -1, kStartsAtAnchor = 0, kCentredOnAnchor = 1 };

struct Line {
    Point from, to;
    int arrows;
};

struct Arc {
    Point centre;
    double radius, start, sweep;
    int arrows;

    Point At(double part) const { return PointAt(centre, start + sweep * part, radius); }

    Box Circle() const { return Box{centre.v, centre.h, centre.v, centre.h}.Grown(radius); }

    // The circle of a very flat arc is too large for the host, which gets it in straight lines then.
    bool FitsIntoCoordinates() const;
    std::vector<Point> InStraightLines() const;
};

struct Figure {
    Points points{};
    std::vector<Line> lines{};
    std::vector<Arc> arcs{};    // all with a positive sweep
    std::vector<Point> frame{}; // round the text: its corners, with the first one again at the end

    TextBlock text{};
    Box textFrameBox{}; // before it is turned about its centre
    double textAngle = 0;
    TextSide textSide = kCentredOnAnchor;
    bool textLiesOnLines = false;

    // The centre of a text that stands on its side of an anchor, turned as it is.
    Point BesideAnchor(const TextBlock& block, Point anchor) const;

    // Comes before the lines, which make room for it.
    void PlaceText(TextBlock block, Point centre, const Style& style);

    void AddLine(Point from, Point to, int arrows = kNoArrows);
    void DrawLineAroundText(Point from, Point to, int arrows = kNoArrows) {
        DrawLineAroundBox(from, to, arrows, textFrameBox);
    }
    void DrawLineAroundBox(Point from, Point to, int arrows, const Box& box);
    void DrawArcAroundText(Arc arc);

    Box Bounds() const;

    // Whether a point lies on the text, or so near to a line or an arc.
    bool IsHit(Point point, double reach) const;
};

} // namespace measure
