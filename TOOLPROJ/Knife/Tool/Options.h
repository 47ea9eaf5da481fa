// The tool's one setting, which the host keeps, and its dialog.
#pragma once

#include "Core/API/Types.h"

namespace knife {

constexpr OwnerCode kToolCodeKnife = FourCC("KNIF");

struct KnifeSettings {
    uint8_t cutAllObjects = 1; // of the current layer, or else the selected ones
};

// Makes the entry in the preferences unless it is there.
Status InstallKnifeSettings();
KnifeSettings ReadKnifeSettings();
void ShowKnifeOptions();

} // namespace knife
