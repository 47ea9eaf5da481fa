// What of the document a file takes, as the settings "scope" and "layers" say.
#pragma once

#include "Core/API/Export.h"

#include <string>
#include <vector>

struct ExportScope {
    ExportScope(int32_t code = kExportPage) : code(code) {}

    int32_t code;                // kExport...
    std::vector<int32_t> layers; // of kExportLayers: their count, then their numbers
};

// For a file that is to be written. Formats without these settings don't ask for them. What can't be exported
// leaves a sentence in `problem`.
ExportScope GivenScope(const std::string& path, std::string& problem);

// Whether a file of this name gets the whole document and not one page.
bool HoldsAllPages(const std::string& path);
