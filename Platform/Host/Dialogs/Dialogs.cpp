#include "Core/API/Dialogs.h"
#include "Platform/Host/Tables.h"

void BuildDialogs(HostProcs&) {}
