// Writing the document as a DXF file.
#pragma once

#include "Core/API/Export.h"

// Asks for the options and writes the file that the request names; true when it was written. Otherwise dxfRun
// says why not.
bool ExportDxf(ExportFileParams& request);

// The same without questions, for scripts; 0 when the file was written.
Status ExportDxfToFile(const ExportScript& script);
