#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// MuPDF 1.21 ignores the function that a soft mask may have. Office programs write one that turns the mask
// round, and then another mask takes its place in the settings. Other functions are a loss. It may be left by
// a long jump.
#if FZ_VERSION_MINOR < 25
void ReplaceMaskFunction(Session& session, fz_context* context, pdf_document* document, pdf_obj* settings);
#else
inline void ReplaceMaskFunction(Session&, fz_context*, pdf_document*, pdf_obj*) {}
#endif

} // namespace filters
