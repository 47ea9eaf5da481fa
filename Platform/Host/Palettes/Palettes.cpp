#include "Core/API/Palettes.h"
#include "Platform/Host/Tables.h"

void BuildPalettes(HostProcs&) {}
