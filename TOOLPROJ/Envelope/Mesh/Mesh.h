// The frame of an envelope: Bezier segments of four points each, clockwise from the top left corner.
#pragma once

#include "TOOLPROJ/kits/drafting/Points.h"

#include <array>
#include <span>
#include <vector>

namespace envelope {

using namespace drafting;

enum EnvelopeStyle : int32_t {
    kStyleTemplate = 1,
    kStyleWarp,
    kStyleDistort,
    kStyleStraightLine,
    kStyleSingleCusp,
    kStyleDoubleCusp,
    kStyleBezier,
};

constexpr size_t kSegment = 4;
using Cubic = std::array<ZVFixedPoint, kSegment>;
using Points = std::vector<ZVFixedPoint>;

// The segments of a frame. They count from 0.
struct Grid {
    int32_t rows, columns; // on each vertical and each horizontal side

    size_t Segments() const { return 2 * (size_t(rows) + size_t(columns)); }
    size_t Top(int32_t column) const { return size_t(column); }
    size_t Right(int32_t row) const { return size_t(columns + row); }
    size_t Bottom(int32_t column) const { return size_t(2 * columns + rows - 1 - column); }
    size_t Left(int32_t row) const { return Segments() - 1 - size_t(row); }
};

Points MakeDefaultMesh(EnvelopeStyle style, const FixedRect& bounds, Grid grid);

// A third of the way.
ZVFixedPoint ThirdPoint(ZVFixedPoint from, ZVFixedPoint to);
void PutControlsAtThirds(std::span<ZVFixedPoint, kSegment> segment);

// The same for the segments whose control points lie on their ends, which a mapping couldn't bend otherwise.
void StraightenControls(std::span<ZVFixedPoint> points);

ZVFixedPoint Scaled(ZVFixedPoint way, Fixed factor);
ZVFixedPoint EvaluateCubic(const Cubic& segment, Fixed t);
std::array<ZVFixedPoint, 2 * kSegment> SplitCubic(const Cubic& segment, Fixed t);
Points HalveSegments(std::span<const ZVFixedPoint> points);

// Short paths get sixteen segments for each, long ones two.
Points SubdivideForMapping(std::span<const ZVFixedPoint> points, bool isText);

FixedRect BoundsOf(std::span<const ZVFixedPoint> points);

// Along a side without extent they are only moved.
void MapPointsBetweenRects(std::span<ZVFixedPoint> points, const FixedRect& from, const FixedRect& to);
FixedRect MapRectBetweenRects(const FixedRect& rect, const FixedRect& from, const FixedRect& to);

} // namespace envelope
