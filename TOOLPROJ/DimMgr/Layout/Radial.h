// What is drawn at ovals: radii, diameters and centre marks.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Figure.h"

namespace measure {

// On the page, where its half axes may be turned or skewed.
struct Oval {
    Point centre, firstAxis, secondAxis;
};

// The edge in a direction from the centre, and opposite. A flat oval has both at its centre.
Segment OvalEdgePoints(const Oval& oval, double angle);

// The pointer, turned about the centre to the nearest multiple of 45 degrees.
Point SnapRadialAngle(Point pointer, Point centre);

namespace radial {
enum PointName { kCentre, kPlace, kAnchor, kNearEdge, kFarEdge, kNearOutside, kFarOutside, kCount };
}

Points RadialPoints(const Oval& oval, Point pointer);
Figure LayOutRadial(const Points& points, int16_t subtype, const Style& style);

namespace mark {
// Four of each between the first and the last, a quarter turn apart.
enum PointName { kCentre = 0, kCrossEnd = 1, kLineStart = 5, kEdge = 9, kLineEnd = 13, kPlace = 17, kCount };
} // namespace mark

Points CentreMarkPoints(const Oval& oval, Point pointer);
Figure LayOutCentreMark(const Points& points, int16_t subtype, const Style& style);
Box CentreMarkBounds(const Figure& figure); // on whole points

} // namespace measure
