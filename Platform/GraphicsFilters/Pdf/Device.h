#pragma once

#include "Platform/GraphicsFilters/Pdf/Glyphs.h"

namespace filters {

// Has MuPDF draw a page into the writer. All pages have the same fonts, and so share the glyphs. The progress
// goes from one fraction of the work to another.
void DrawPage(fz_context* context, fz_page* page, Writer& writer, Glyphs& glyphs, double progressFrom,
              double progressTo);

} // namespace filters
