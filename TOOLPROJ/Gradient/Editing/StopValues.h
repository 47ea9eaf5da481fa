// The colours and opacities of an edited gradient, by handle and by position.
#pragma once

#include "TOOLPROJ/Gradient/Editing/Handles.h"

// A handle's own value; for kHandleNone the one that the gradient has at the position.
ColorSpec GradientColorAt(const GradientDescription& description, float position, GradientHandle handle);
Fixed GradientOpacityAt(const GradientDescription& description, float position, GradientHandle handle);

// The colour counts for a colour gradient, the opacity for a transparency.
struct HandleValue {
    ColorSpec color;
    Fixed opacity;
};

// For kHandleNone a stop is added at the position. False when there is no room for one.
bool SetGradientHandleValue(GradientDescription& description, float position, const HandleValue& value,
                            GradientHandle handle);

void RemoveGradientStop(GradientDescription& description, GradientHandle handle);
