#pragma once

#include "Core/API/Attributes.h"

// The background and frame that were chosen for new texts. For those that a person begins: others come with
// their own.
void GiveTextDefaults(ObjectRef text);
