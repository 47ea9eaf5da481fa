#include "Core/API/Alerts.h"
#include "Platform/Host/Tables.h"

void BuildAlerts(HostProcs&) {}
