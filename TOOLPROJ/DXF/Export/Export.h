// Writing the document as a DXF file.
#pragma once

#include "Core/API/Export.h"

// Asks for the options and writes the file that the request names, and answers there whether it was written.
void ExportDxf(ExportFileParams& request);

// The same without questions, for scripts; 0 when the file was written.
Status ExportDxfToFile(const ExportScript& script);
