#pragma once

#include "Platform/Host/Ground/Settings.h"
#include "Platform/Windows/Types.h"

// A control of a dialog as a setting of that name, with the values that it takes and the one that it shows.
KnownSetting SettingOf(HWND control, const std::string& name);
