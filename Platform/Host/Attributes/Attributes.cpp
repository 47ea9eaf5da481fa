#include "Core/API/Attributes.h"
#include "Platform/Host/Tables.h"

void BuildAttributes(HostProcs&) {}
