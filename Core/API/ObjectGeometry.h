// Where objects lie and how they are shaped.
//
// An object's frame, or local bounds, is the area of its shape before any transformation; its matrix turns,
// skews or mirrors that; its placed bounds are what comes out on the page. A line's frame is its two points
// as they are: start v, start h, end v, end h.
#pragma once

#include "Core/API/Types.h"

// An outline of several paths, four points for each cubic segment. The caller owns both blocks.
struct PathDescription {
    int32_t reserved;
    int16_t pathCount;
    Block<int32_t> pointCounts; // of each path
    Block<ZVFixedPoint> points;
    int32_t pointCount; // of all
};

// The same in doubles, horizontal first.
struct PathPoint {
    double x, y;
};
struct HostPathRecord {
    uint32_t reserved;
    int16_t pathCount;
    Block<int32_t> pointCounts;
    Block<PathPoint> points;
    int32_t pointCount;
};
static_assert(sizeof(PathDescription) == 20 && sizeof(HostPathRecord) == 20);

// The data of a line.
struct LineData {
    ZVFixedPoint start, end;
};
static_assert(sizeof(LineData) == 16);

struct ObjectGeometryProcs {
    void (*GetObjectLocalBounds)(ObjectRef object, FixedRect* bounds);

    // Points and members are scaled into the new frame. Nobody is told: it is for new objects, and for those
    // who have reported the change themselves.
    void (*SetObjectFrame)(ObjectRef object, const FixedRect* frame);

    // The bounds on the page after the matrix; and of what is drawn, with the outline's width and line ends,
    // within the path that clips the object.
    void (*GetObjectPlacedBounds)(ObjectRef object, FixedRect* bounds);
    void (*GetObjectDrawnBounds)(ObjectRef object, FixedRect* bounds);

    // Resizes an object so that its placed bounds become the rectangle; its owner and linked modules take
    // part.
    Status (*FitObjectToRect)(ObjectRef object, const FixedRect* bounds);

    // The area that a fill covers, before the matrix.
    void (*GetObjectFillBounds)(ObjectRef object, FixedRect* bounds);

    // Moves an object for good, horizontal first, downwards; reports it to linked modules, which may call
    // back.
    void (*MoveObjectBy)(ObjectRef object, Fixed horizontal, Fixed vertical);

    // The same without reports, for feedback and new objects.
    void (*OffsetObject)(ObjectRef object, Fixed horizontal, Fixed vertical);

    // Turns an object counter-clockwise about a point of the page.
    Status (*RotateObject)(ObjectRef object, Fixed degrees, const ZVFixedPoint* centre);

    // Applies a transformation in page coordinates on top of the object's own.
    Status (*TransformObject)(ObjectRef object, const Matrix* matrix);

    // The object's own transformation about the page; 0 when it has none, and the matrix is the identity
    // then. Setting null takes it away.
    bool (*GetObjectMatrix)(ObjectRef object, Matrix* matrix);
    Status (*SetObjectMatrix)(ObjectRef object, const Matrix* matrix);

    // The transformations of an object's fill (0) and pen (1), for those that turn with it.
    bool (*GetPaintMatrix)(ObjectRef object, int16_t which, Matrix* matrix);
    void (*SetPaintMatrix)(ObjectRef object, int16_t which, const Matrix* matrix);

    // Corner radii of a rounded rectangle.
    void (*GetRoundRectRadii)(ObjectRef object, Fixed* vertical, Fixed* horizontal);
    void (*SetRoundRectRadii)(ObjectRef object, Fixed vertical, Fixed horizontal);

    // Angles of an arc in degrees, from the top clockwise. Its frame is that of the arc itself.
    void (*GetArcAngles)(ObjectRef object, Fixed* start, Fixed* sweep);
    void (*SetArcAngles)(ObjectRef object, Fixed start, Fixed sweep);

    // Turns the bounds of a whole oval into those of an arc of it, or back.
    void (*GetArcRect)(Fixed start, Fixed sweep, FixedRect* bounds);
    void (*GetArcOvalBounds)(Fixed start, Fixed sweep, FixedRect* bounds);

    // An arc of an oval as a Bezier path; the caller frees the block.
    Block<PointList> (*MakeArcCurvePoints)(const FixedRect* oval, Fixed start, Fixed sweep);

    // Bounds of a polygon's points, and of a Bezier path's curves.
    void (*GetPolygonBounds)(const PointList* points, FixedRect* bounds);
    void (*GetCurveBounds)(const PointList* points, FixedRect* bounds);

    // The outline of any shape as one Bezier path, `isPlaced` with its matrix applied. 0 when it has none.
    // The caller frees the block.
    Block<PointList> (*GetObjectPoints)(ObjectRef object, bool isPlaced);

    // The outline in straight lines that stay within a distance of the curve, without the matrix.
    Block<PointList> (*GetObjectFlatPoints)(ObjectRef object, double tolerance);

    // The whole outline, all paths of it. Status 0 when there is one.
    Status (*GetObjectOutline)(ObjectRef object, bool isPlaced, PathDescription* outline);
    Status (*GetObjectPathRecord)(ObjectRef object, bool isPlaced, HostPathRecord* outline);

    // A path object that lies nowhere; it takes references of the attributes and copies the points.
    Status (*NewPathObject)(const PathDescription* outline, AttributeRef fill, AttributeRef pen,
                            AttributeRef lineStyle, ObjectRef* result);

    // In points and square points; 0 when there is none.
    double (*GetObjectPerimeter)(ObjectRef object);
    double (*GetObjectArea)(ObjectRef object);
};
