// The polylines on which text is laid out.
#pragma once

#include "TOOLPROJ/pathtext/Layout/Geometry.h"

#include <optional>

namespace pathtext {

// The outline of a path object without its matrix; empty when it has none.
Polyline GetPathPoints(ObjectRef path);

// A positive distance lies to the right of the way along the points.
Polyline OffsetPathPoints(const Polyline& points, Fixed distance);

// Whether text would stand on its head if it began at the first point.
bool RunsFromRightToLeft(const Polyline& points);

// A polyline as a text runs along it. Distances count from where the text comes.
class CurvePath {
public:
    // Of at least one point.
    CurvePath(Polyline points, bool isReversed);

    struct Place {
        ZVFixedPoint point;
        Fixed distance;
        int32_t segment; // in the order of the points
    };
    Place Nearest(ZVFixedPoint point) const;

    // The point at a distance and the direction there, in radians. Fast while the distances grow.
    std::pair<ZVFixedPoint, Fixed> At(Fixed distance);

    // The curve on which a line lies that far below this one.
    CurvePath Below(Fixed distance) const;

    Polyline points;
    bool isReversed;
    Fixed length = 0;
    bool isClosed;

private:
    struct {
        int32_t segment = 0;
        Fixed passed = 0;
    } pathSearchState;
};

// The curve of a record's first line on a path object; nothing when that has no outline.
std::optional<CurvePath> PrepareCurvePath(ObjectRef path, const CurveSettings& settings);

// The width of a path's outline.
Fixed PathLineWidth(ObjectRef path);

} // namespace pathtext
