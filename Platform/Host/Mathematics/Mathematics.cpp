#include "Core/API/Mathematics.h"
#include "Platform/Host/Tables.h"

void BuildMathematics(HostProcs&) {}
