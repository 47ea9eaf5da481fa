#include "Core/API/Tools.h"
#include "Platform/Host/Tables.h"

void BuildTools(HostProcs&) {}
