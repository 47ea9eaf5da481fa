#include "Core/API/Menus.h"
#include "Platform/Host/Tables.h"

void BuildMenus(HostProcs&) {}
