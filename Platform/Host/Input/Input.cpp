#include "Core/API/Input.h"
#include "Platform/Host/Tables.h"

void BuildInput(HostProcs&) {}
