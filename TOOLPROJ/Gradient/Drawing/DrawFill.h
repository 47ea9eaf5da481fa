// Drawing a gradient when the host asks for it: as a fill, and as a transparency mask.
#pragma once

#include "Core/API/ZVTOOL.h"

Status DrawFill(const FillDrawParams& request);

// See GradientSuite.
bool DrawGradientFill(ObjectRef mask, const PSPixelMap* pixels, const PixelRect* area, int32_t value,
                      const FixedRect* bounds, const Matrix* matrix, const ViewSettings* settings);
