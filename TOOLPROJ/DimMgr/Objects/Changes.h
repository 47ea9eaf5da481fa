// What changes a dimension that exists; each can be undone.
#pragma once

#include "Core/API/Attributes.h"
#include "Core/API/ObjectMessages.h"

namespace measure {

void EditDimension(ObjectRef object);
void ResizeDimension(const ResizeObjectParams& params);
Status ApplyTextStyle(const ApplyTextStyleParams& params);

} // namespace measure
