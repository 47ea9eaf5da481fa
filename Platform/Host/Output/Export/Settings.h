// What an export says about making images of the document.
#pragma once

#include "Core/API/Export.h"
#include "Platform/Host/Document/Views/Rendering.h"

#include <string>

// The resolution and smoothness that a format's options ask for ("reso=72, anti=yes"), for as long as it
// stands. Given options, or else those of a script, come before those that the format registered.
class RenderingFor {
public:
    RenderingFor(const FileFormatRecord& format, const std::string& options);
    ~RenderingFor();
    RenderingFor(const RenderingFor&) = delete;

private:
    const RenderDefaults former;
    const int32_t formerResolution; // the view's, which tells modules that draw pages themselves
};

void BuildExportSettings(ExportProcs& procs);
