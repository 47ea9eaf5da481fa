#include "Core/API/Files.h"
#include "Platform/Host/Tables.h"

void BuildFiles(HostProcs&) {}
