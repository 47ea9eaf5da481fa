// Polylines that stand for smooth curves, as Bezier paths. Too few control points make nothing (-1).
#pragma once

#include "TOOLPROJ/DXF/Coordinates.h"

#include <vector>

struct DxfVertex {
    int16_t flags, color;
    Fixed width;
    double bulge;
    DxfVector place, extrusion; // as the file has them
    ZVFixedPoint point;         // on the page
};

ObjectRef FitDxfSplinePolyline(const std::vector<DxfVertex>& vertices);
ObjectRef FitDxfCurvePolyline(const std::vector<DxfVertex>& vertices);
