// Where the handles of an edited gradient lie, and what lies under the pointer. All in the object's own
// coordinates.
#pragma once

#include "TOOLPROJ/Gradient/Records/Description.h"

// Or kHandleFirstStop + i for the intermediate stop i.
using GradientHandle = int32_t;
constexpr GradientHandle kHandleNone = -1, kHandleFirstPoint = 0, kHandleSecondPoint = 1,
                         kHandleFirstStop = 2;

constexpr float kNoPosition = -1;

struct HandleLayout {
    int32_t kind = kGradientNone;
    uint32_t flags = 0;
    double scale = 1; // pixels a point
    Box bounds;       // the object's; for ellipses those of the outermost one
    Point first, second;
    std::vector<Point> stops;

    double HalfSize() const { return 6 / scale; }
    double GuideRadius() const { return 150 / scale; }
    Box SquareAt(Point point) const { return Box::Around(point, HalfSize()); }

    // Of a radial gradient that runs out and back: where it turns.
    Point MirrorPoint() const { return first * 2 - second; }

    // Rings have their stops on a line from the innermost (0) to the right edge of the outermost (1).
    Point OnStopLine(double position) const {
        return {second.x + position * (bounds.bottomRight.x - second.x), (first.y + second.y) / 2};
    }

    // The spiral's arm of a position, from the centre to the guide circle, and where it ends.
    Contour SpiralArm(double position) const;
    Point SpiralEnd(double position = 0) const;
};

// The second point of a sweep is put on the guide circle.
HandleLayout ComputeGradientPoints(const GradientDescription& description, const Box& bounds, double scale);

// Whether stops can lie there.
bool IsInHitRegion(const HandleLayout& layout, Point point);

GradientHandle HitTestGradientHandles(const HandleLayout& layout, Point point, bool isPressing);

// The same with the further places that stand for an end of the gradient.
GradientHandle HitTestGradientEnds(const HandleLayout& layout, Point point);

// 0 to 1, as a description counts; kNoPosition outside of the hit region.
float GradientPositionAt(const HandleLayout& layout, Point point);
