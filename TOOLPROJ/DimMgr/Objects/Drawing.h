#pragma once

#include "Core/API/Dimensions.h"

namespace measure {

// With the pen and the arrowheads of the view's drawing state; the text has the pen's colour.
void DrawDimension(const DimObjectRecord& record, const FixedRect& frame);

// A filled triangle at both ends, unless new lines get arrowheads anyway.
void AttachDefaultArrowheads(ObjectRef object);

} // namespace measure
