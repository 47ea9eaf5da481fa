#pragma once

#include "TOOLPROJ/transformpanel/Module.h"

namespace transform {

// Changes the selected objects by one of the state's values, as one change that can be undone.
void ApplyTransform(TransformState state, ChangeKind kind);

} // namespace transform
