#include "Core/API/Layers.h"
#include "Platform/Host/Tables.h"

void BuildLayers(HostProcs&) {}
