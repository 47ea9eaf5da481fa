#include "Core/API/Strings.h"
#include "Platform/Host/Tables.h"

void BuildStrings(HostProcs&) {}
