#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// The bytes of a page, a form or a pattern, without the parts that are damaged.
fz_stream* JoinedContents(fz_context* context, pdf_obj* contents, fz_cookie* cookie = nullptr);

// The same, while the session affords them.
fz_stream* OpenContents(Session& session, fz_context* context, pdf_obj* contents, fz_cookie* cookie);

// After an error, when MuPDF begins again with the rest. It has forgotten how many states were saved, so as
// many operators that save one come first.
void ReadOn(fz_stream* contents, int savedStates);

} // namespace filters
