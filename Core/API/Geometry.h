// Points, lines, polylines and curves. Angles are radians, counterclockwise on the page from the right.
//
// Polylines are given as their first point and their count. Blocks that come back belong to the caller.
#pragma once

#include "Core/API/ObjectGeometry.h"
#include "Core/API/Types.h"

// Where a walk along a polyline stands, so that the next one goes on from there. The first word set to 0
// starts anew.
struct PolylineSearch {
    int32_t segment;
    Fixed passed;
    int32_t unused8;
};

// The points where two shapes meet.
struct ShapeCrossings {
    int32_t unused0;
    int16_t count;
    int16_t unused6[5];
    struct Crossing {
        ZVFixedPoint point;
        int32_t unused8[2];
    } crossings[];
};
static_assert(sizeof(ShapeCrossings) == 16 && sizeof(ShapeCrossings::Crossing) == 16);
struct Shape; // the host's own form of a circle

// A curved outline in straight pieces.
struct FlatOutline {
    int32_t unused0[2];
    int16_t contourCount;
    Block<ZVFixedPoint> points;
    Block<int32_t> lengths; // points of each contour
};

// Receives the points of a curve, horizontal first.
using FlatPointProc = void (*)(Fixed horizontal, Fixed vertical, void* data);

struct GeometryProcs {
    Fixed (*ComputeFixedDistance)(const ZVFixedPoint* from, const ZVFixedPoint* to);

    // The direction from one point to another, 0 to 2 pi; a glyph turned by it lies along the line.
    Fixed (*ComputePointsAngle)(const ZVFixedPoint* from, const ZVFixedPoint* to);

    // The point at a distance from the first one towards the second one (negative: away from it).
    void (*PointAlongLine)(const ZVFixedPoint* from, const ZVFixedPoint* to, Fixed distance,
                           ZVFixedPoint* point);

    // Whether a point lies in the direction of another one, as seen from a third.
    bool (*PointDirectionTest)(const ZVFixedPoint* towards, const ZVFixedPoint* point,
                               const ZVFixedPoint* from);

    // Where two endless lines cross. Parallel ones answer false and the first line's first point.
    bool (*IntersectTwoLines)(const ZVFixedPoint first[2], const ZVFixedPoint second[2],
                              ZVFixedPoint* crossing);

    void (*GetPointsBounds)(const ZVFixedPoint* points, int32_t count, FixedRect* bounds);
    bool (*PointInShape)(const ZVFixedPoint* point, const PointList* polygon);
    bool (*IsClosedPolyline)(const ZVFixedPoint* points, int32_t count);

    // Scales and moves points as one rectangle has to change to become the other.
    void (*MapPointsToRect)(ZVFixedPoint* points, int32_t count, const FixedRect* from, const FixedRect* to);

    // To doubles, horizontal first, as in the path records of objects.
    void (*FixedPointsToDoubles)(const ZVFixedPoint* points, PathPoint* result, int32_t count);

    // The nearest point of a polyline and the distance along it, and the polyline's whole length; each may be
    // null. Answers the segment, from 0.
    int32_t (*NearestPointOnPolyline)(const ZVFixedPoint* points, int32_t count, const ZVFixedPoint* point,
                                      ZVFixedPoint* nearest, Fixed* distance, Fixed* length);

    // The point at a distance along a polyline. Answers the segment i: it goes from point i to i + 1, in the
    // second one from i back to i - 1. Beyond an end the last segment goes on.
    int32_t (*PolylinePointAtDistance)(const ZVFixedPoint* points, int32_t count, Fixed distance,
                                       ZVFixedPoint* point, PolylineSearch* search);
    int32_t (*PolylinePointAtDistanceFromEnd)(const ZVFixedPoint* points, int32_t count, Fixed distance,
                                              ZVFixedPoint* point, PolylineSearch* search);

    // A parallel polyline, which the caller frees; null without memory. A positive distance lies to the right
    // of the way along it, below text that stands on it.
    Block<PointList> (*OffsetPolyline)(const ZVFixedPoint* points, int32_t count, Fixed distance);

    // Leaves out the points of a long list that lie within `tolerance` of the lines between the others. It
    // may put another block in its place. The second and third argument are 1 and -1.
    Status (*ReducePointList)(Block<PointList>* points, int32_t unused1, int32_t unused2, double unused3,
                              double tolerance);

    // Bezier curves, four points for each segment, in lines that stay within `tolerance` of them: each point
    // given to a procedure, from the start to the end, or as a list of the start and end point of each line.
    void (*FlattenBezier)(const ZVFixedPoint segment[4], Fixed tolerance, FlatPointProc add, void* data);
    Block<PointList> (*FlattenPoints)(const ZVFixedPoint* points, int32_t count, int32_t unused,
                                      double tolerance);

    // The same for an outline as the drawing procedure for curves gets it, at the scale of the drawing. The
    // caller frees both blocks of the result.
    bool (*FlattenCurveOutline)(const PathPoint* points, const int32_t* lengths, int16_t contourCount,
                                FlatOutline* result, Fixed scale);

    // Turns a drawn stroke into a Bezier path through it. False when memory is short.
    bool (*FitCurveToPoints)(Block<PointList>* points);

    // The circle in a square (the last arguments are 0, 0, 5), and where two of them cross. Both blocks are
    // the caller's.
    Block<Shape> (*NewShapeFromRect)(const FixedRect* square, int32_t unused1, int32_t unused2, int32_t kind);
    Block<ShapeCrossings> (*IntersectShapes)(const Shape* first, const Shape* second);
};
