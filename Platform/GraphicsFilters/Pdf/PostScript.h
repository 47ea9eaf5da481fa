#pragma once

#include "Platform/GraphicsFilters/Support/Session.h"

namespace filters {

bool IsPostScript(std::string_view file);

// The session's file as Ghostscript writes it in PDF.
struct WrittenPdf {
    std::string bytes;
    std::vector<std::string> missingFonts; // it has another one under these names
};
WrittenPdf PdfOfPostScript(Session& session);

} // namespace filters
