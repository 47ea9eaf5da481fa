// What the user chooses for an import.
#pragma once

#include <cstdint>

enum class DxfUnit : int16_t { Inches = 50, Centimetres = 51 }; // their names in the module's texts

enum class DxfScalingChoice { OneToOne, FitToPage, SetScale };

struct DxfImportOptions {
    DxfScalingChoice scaling = DxfScalingChoice::OneToOne;
    double scale = 1; // drawing units an inch; other than 1 only with SetScale
    DxfUnit unitChoice = DxfUnit::Inches;
    bool centreOrigin = false;
    bool arcsToBeziers = true;
};

// False when the user cancels. A script is asked nothing.
bool RunDxfImportOptions(DxfImportOptions& options);
