#include "Core/API/Undo.h"
#include "Platform/Host/Tables.h"

void BuildUndo(HostProcs&) {}
