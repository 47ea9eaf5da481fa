#include "Core/API/Links.h"
#include "Platform/Host/Tables.h"

void BuildLinks(HostProcs&) {}
