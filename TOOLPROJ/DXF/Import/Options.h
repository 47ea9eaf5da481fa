// What the user chooses for an import.
#pragma once

#include <cstdint>

enum class DxfUnit : int16_t { Inches = 50, Centimetres = 51 }; // their names in the module's texts

struct DxfImportOptions {
    bool fitToPage = false;
    bool explicitScale = false; // the user set one
    double scale = 1;           // drawing units an inch
    DxfUnit unitChoice = DxfUnit::Inches;
    bool centreOrigin = false;
    bool arcsToBeziers = true;
};

// False when the user cancels. A script is asked nothing.
bool RunDxfImportOptions(DxfImportOptions& options);
