#include "Core/API/Blocks.h"
#include "Platform/Host/Tables.h"

void BuildBlocks(HostProcs&) {}
