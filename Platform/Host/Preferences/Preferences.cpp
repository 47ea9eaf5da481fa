#include "Core/API/Preferences.h"
#include "Platform/Host/Tables.h"

void BuildPreferences(HostProcs&) {}
