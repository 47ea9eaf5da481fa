// The parts that BuildMenus puts together.
#pragma once

#include "Core/API/HostProcs.h"

void BuildMenuBar(HostProcs& procs);
void BuildPopUpMenus(MenuProcs& procs);
void BuildShortcuts(MenuProcs& procs);

void DropShortcutsOf(OwnerCode owner);
