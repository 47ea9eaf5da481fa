#include "Core/API/Export.h"
#include "Platform/Host/Tables.h"

void BuildExport(HostProcs&) {}
