// The context menu of a placed reference: embedding its file, converting it, and where it lies.
#pragma once

#include "TOOLPROJ/epsgate/Module.h"

void ListenToObjectMenu();
void BuildObjectMenu(const ObjectMenu& request);
