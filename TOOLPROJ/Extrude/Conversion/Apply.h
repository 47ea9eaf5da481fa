// Extruding the object that the palette shows, or changing it when it is extruded already.
#pragma once

#include "TOOLPROJ/Extrude/Record/Parameters.h"

namespace extrude {
// A refusal is told to the user and is no failure. Only from the palette's own fields does a profile wait for
// its axis to be placed.
Status ApplyParametersToSelection(ExtrudeParameters parameters, bool isFromPalette);

// Tells the user of a failure.
void ReportApplyFailure(Status status);
} // namespace extrude
