#include "Core/API/Streams.h"
#include "Platform/Host/Tables.h"

void BuildStreams(HostProcs&) {}
