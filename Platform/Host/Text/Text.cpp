#include "Core/API/Text.h"
#include "Platform/Host/Tables.h"

void BuildText(HostProcs&) {}
