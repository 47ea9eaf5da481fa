#include "Core/API/Objects.h"
#include "Platform/Host/Tables.h"

void BuildObjects(HostProcs&) {}
