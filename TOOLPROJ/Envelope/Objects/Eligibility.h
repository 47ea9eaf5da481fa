#pragma once

#include "TOOLPROJ/Envelope/Module.h"

namespace envelope {

// Whether an object, with all that it holds, may be enveloped with the settings. `shows` tells the user why
// not.
bool CheckObjectEligibility(ObjectRef object, const EnvelopeSettings& settings, bool shows);

} // namespace envelope
