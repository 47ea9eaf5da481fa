// Menu bars, menu commands and pop-up menus.
#pragma once

#include "Core/API/Types.h"

struct MenuProcs {};

struct MenuGlobals {};
