#include "Core/API/Views.h"
#include "Platform/Host/Tables.h"

void BuildViews(HostProcs&) {}
