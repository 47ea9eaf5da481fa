#include "Core/API/Fonts.h"
#include "Platform/Host/Tables.h"

void BuildFonts(HostProcs&) {}
