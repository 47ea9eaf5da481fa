// From the glyphs of a PDF page, each at a place of its own, to lines of text.
#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

struct Words {
    std::vector<Text> lines;
    std::vector<const fz_text_item*> shapes; // glyphs that no text of the host can hold
};

Words WordsOf(fz_context* context, const fz_text_span& span, const fz_matrix& matrix,
              const StreamColour& colour, Writer& writer);

} // namespace filters
