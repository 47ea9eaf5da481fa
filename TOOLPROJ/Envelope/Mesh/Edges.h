// The styles whose edges keep a shape while a node is dragged. Their outline has two segments on each side;
// its eight nodes count from 0 at the top left corner.
#pragma once

#include "TOOLPROJ/Envelope/Mesh/Mesh.h"

namespace envelope {

constexpr size_t kEdgeNodes = 8, kEdgePoints = kEdgeNodes * kSegment;

constexpr bool HasShapedEdges(EnvelopeStyle style) {
    return style >= kStyleStraightLine && style <= kStyleDoubleCusp;
}
constexpr bool IsCorner(size_t node) {
    return node % 2 == 0;
}

// The outline when a node is dragged to a point. A corner goes up and down or sideways, whichever is more.
Points ApplyEdgeConstraint(EnvelopeStyle style, Points outline, size_t node, ZVFixedPoint to);

} // namespace envelope
