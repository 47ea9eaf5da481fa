// How a drawing is written.
#pragma once

#include <cstdint>
#include <string>

enum class DxfLineEnding : uint8_t { Macintosh, Unix, DOS };

struct DxfExportOptions {
    DxfLineEnding lineEnding = DxfLineEnding::DOS;
    bool linesAsLines = true;     // else as polylines, which have a width
    bool circlesAsCircles = true; // the same
};

// Takes the options of the script that is played back, or asks the user; false when the user cancels.
bool GetDxfExportOptions(DxfExportOptions& options);

// The options of a scripted export: "OS=UNIX, lines=asLines, circles=asCircles", or three numbers. What can't
// be read changes nothing.
void ParseDxfOptionText(const std::string& text, DxfExportOptions& options);
