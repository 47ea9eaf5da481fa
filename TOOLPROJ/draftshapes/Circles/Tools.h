// The four tools that construct circles and arcs from clicked points.
#pragma once

#include "Core/API/Types.h"

namespace draftshapes {

void RegisterCircleTools(ListenerRef group);

} // namespace draftshapes
