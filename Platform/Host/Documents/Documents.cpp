#include "Core/API/Documents.h"
#include "Platform/Host/Tables.h"

void BuildDocuments(HostProcs&) {}
