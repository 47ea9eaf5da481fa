#pragma once

#include "Platform/GraphicsFilters/Support/Session.h"

namespace filters {

bool IsPostScript(std::string_view file);

// The session's file as Ghostscript writes it in PDF.
std::string PdfOfPostScript(Session& session);

} // namespace filters
