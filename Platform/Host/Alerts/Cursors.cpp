#include "Platform/Host/Alerts/Alerts.h"

void BuildCursors(AlertProcs&) {}
