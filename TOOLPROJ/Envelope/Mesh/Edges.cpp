#include "TOOLPROJ/Envelope/Mesh/Edges.h"

#include "Core/API/ZVTOOL.h"

namespace envelope {

namespace {

// How much of a corner's way the points of an edge go, from that corner to the next.
using Shares = std::array<double, 2 * kSegment>;
constexpr Shares kStraight{1, 0.8333, 0.6667, 0.5, 0.5, 0.3333, 0.1667, 0};
constexpr Shares kOneBow{1, 0.67, 0.4125, 0.25, 0.25, 0.1, 0, 0};
constexpr Shares kTwoBows{1, 1, 0.8333, 0.5, 0.5, 0.1667, 0, 0};

// The points from a node on, clockwise and against it.
size_t After(size_t node, size_t i) {
    return (node * kSegment + i) % kEdgePoints;
}
size_t Before(size_t node, size_t i) {
    return (node * kSegment + kEdgePoints - 1 - i) % kEdgePoints;
}

enum class Direction { kVertical, kHorizontal };

Direction DragDirection(ZVFixedPoint way) {
    const double angle = std::abs(InPoints(host->ComputeFixedArcTangent(way.h, way.v)));
    return angle > 0.785 && angle < 2.355 ? Direction::kVertical : Direction::kHorizontal;
}

// The edge along the way only stretches; the other one takes the style's shape.
void ConstrainEdgeDrag(EnvelopeStyle style, Points& outline, size_t corner, ZVFixedPoint way) {
    const bool isVertical = DragDirection(way) == Direction::kVertical;
    (isVertical ? way.h : way.v) = 0;
    const Shares& shaped = style == kStyleSingleCusp   ? kOneBow
                           : style == kStyleDoubleCusp ? kTwoBows
                                                       : kStraight;
    const bool shapesEdgeAfter = (corner % 4 == 0) == isVertical;
    const auto move = [&](size_t point, double share) {
        outline[point] = outline[point] + Scaled(way, InFixed(share));
    };
    for (size_t i = 0; i < shaped.size(); ++i) {
        move(After(corner, i), (shapesEdgeAfter ? shaped : kStraight)[i]);
        move(Before(corner, i), (shapesEdgeAfter ? kStraight : shaped)[i]);
    }
}

// In steps of a quarter point.
Fixed ThreeQuarters(Fixed way) {
    return host->DivideFixed(host->MultiplyFixed(way, 3), 4);
}

void DragMiddle(EnvelopeStyle style, Points& outline, size_t node, ZVFixedPoint way) {
    const ZVFixedPoint farWay =
        style == kStyleSingleCusp ? ZVFixedPoint{ThreeQuarters(way.v), ThreeQuarters(way.h)} : ZVFixedPoint{};
    for (size_t i = 0; i < 3; ++i)
        for (const size_t point : {After(node, i), Before(node, i)})
            outline[point] = outline[point] + (i < 2 ? way : farWay);
}

} // namespace

Points ApplyEdgeConstraint(EnvelopeStyle style, Points outline, size_t node, ZVFixedPoint to) {
    const ZVFixedPoint way = to - outline[After(node, 0)];
    if (way == ZVFixedPoint{}) return outline;
    (IsCorner(node) ? ConstrainEdgeDrag : DragMiddle)(style, outline, node, way);
    if (style == kStyleStraightLine)
        for (size_t i = 0; i < kEdgePoints; i += kSegment)
            PutControlsAtThirds(std::span(outline).subspan(i).first<kSegment>());
    return outline;
}

} // namespace envelope
