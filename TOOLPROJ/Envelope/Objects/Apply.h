#pragma once

#include "TOOLPROJ/Envelope/Module.h"

namespace envelope {

constexpr int32_t kMostSegments = 30; // rows and columns

// Puts the selected object into an envelope, as paths in its place. Rows and columns are brought within their
// limits.
void ApplyFromPalette(EnvelopeSettings& settings);

} // namespace envelope
