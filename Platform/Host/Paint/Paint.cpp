#include "Core/API/Paint.h"
#include "Platform/Host/Tables.h"

void BuildPaint(HostProcs&) {}
