// The preferences from one run of the application to the next.
#pragma once

#include "Core/API/Types.h"

// Hands the records that modules keep in a form of their own back to them; after all modules are installed.
void ReadModulePreferences();

// Asks the modules for such records and writes everything to the user's preferences file; when the
// application quits, while the modules are still there.
Status SavePreferences();
