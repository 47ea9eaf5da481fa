// Windows, their controls, dialogs and menus, as Windows programs know them, without a screen. What a person
// would do at the screen is in User/Person.h.
#pragma once

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User/CommonControls.h"
#include "Platform/Windows/User/Controls.h"
#include "Platform/Windows/User/Dialogs.h"
#include "Platform/Windows/User/Images.h"
#include "Platform/Windows/User/Menus.h"
#include "Platform/Windows/User/Messages.h"
#include "Platform/Windows/User/Painting.h"
#include "Platform/Windows/User/Windows.h"
