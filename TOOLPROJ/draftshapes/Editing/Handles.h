// The handles by which an easy shape is reshaped, and what dragging them does to its record.
#pragma once

#include "TOOLPROJ/draftshapes/Shapes/TechShape.h"

namespace draftshapes {

enum HandleKind : int32_t {
    kFreeHandle = 0,
    kNeckHandle = 1,    // of a block arrow: where shaft and head meet,
    kHeadHandle = 2,    // the outer corner of the head,
    kShaftHandle = 3,   // and the end of the shaft
    kBubbleHandle = 4,  // the last bubble of a cloud
    kPointerHandle = 5, // the tip of a callout
};

// Points are the object's own.
struct ControlHandle {
    HandleKind handleKind;
    size_t entryIndex;
    ZVFixedPoint handlePoint;
    ZVFixedPoint minPoint, maxPoint;

    ZVFixedPoint Clamped(ZVFixedPoint point) const;
    bool ChangesBounds() const { return handleKind < kNeckHandle || handleKind > kShaftHandle; }
};

// Those that the record has the points for.
std::vector<ControlHandle> HandlesOf(const TechShapeRecord& shape, const FixedRect& frame);

void MoveHandle(TechShapeRecord& shape, const FixedRect& frame, const ControlHandle& handle, ZVFixedPoint to);

// Makes the points fractions of the bounds that they have now, and answers those.
FixedRect FitFrameToShape(TechShapeRecord& shape, const FixedRect& frame);

} // namespace draftshapes
