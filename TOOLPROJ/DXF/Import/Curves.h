// Polylines that stand for smooth curves, as Bezier paths. Too few control points make nothing (-1).
#pragma once

#include "TOOLPROJ/DXF/Import/Coordinates.h"

#include <vector>

struct DxfVertex {
    int16_t flags, color;
    Fixed width;
    double bulge;
    DxfVector place, extrusion; // as the file has them
    ZVFixedPoint point;         // on the page
};

// An open spline begins and ends in its outer control points.
ObjectRef FitDxfSplinePolyline(const std::vector<DxfVertex>& vertices, bool isClosed);

// Always closed.
ObjectRef FitDxfCurvePolyline(const std::vector<DxfVertex>& vertices);
