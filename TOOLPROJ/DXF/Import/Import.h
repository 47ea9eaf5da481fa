// Reading a DXF file into the current document.
#pragma once

#include "Core/API/Export.h"

// Asks for the options and reads the file that the request names.
Status ImportDxf(const ImportFileParams& request);
