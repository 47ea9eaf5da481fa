#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// Told around all that a page marks: on a layer, or with a mere tag, which has no name here.
struct MarkCalls {
    void (*begin)(fz_context*, fz_device*, const char* layer, bool isVisible);
    void (*end)(fz_context*, fz_device*);
};

constexpr MarkCalls kNoMarks{[](fz_context*, fz_device*, const char*, bool) {},
                             [](fz_context*, fz_device*) {}};

// As fz_run_page, but with what lies on hidden layers. Long contents are work for the session. What is
// damaged is left out, and counts as an error.
void RunPage(Session& session, fz_context* context, pdf_page* page, fz_device* device,
             const fz_matrix& matrix, const MarkCalls& marks, fz_cookie* cookie);

} // namespace filters
