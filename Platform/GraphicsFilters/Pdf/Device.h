#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// Has MuPDF draw a page into the writer. The progress goes from one fraction of the work to another.
void DrawPage(fz_context* context, fz_page* page, Writer& writer, double progressFrom, double progressTo);

} // namespace filters
