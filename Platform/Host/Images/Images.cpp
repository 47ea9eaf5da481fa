#include "Core/API/Images.h"
#include "Platform/Host/Tables.h"

void BuildImages(HostProcs&) {}
