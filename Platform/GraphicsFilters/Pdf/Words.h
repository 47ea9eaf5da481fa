// The texts of a page, as far as the host can set them.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Glyphs.h"
#include "Platform/GraphicsFilters/Pdf/Line.h"

namespace filters {

struct Words {
    std::vector<Line> lines;
    std::vector<std::string> families; // in the place of the file's font
    std::vector<fz_text_item> shapes;  // glyphs that are no characters of a text
};

Words WordsOf(fz_context* context, const fz_text_span& span, const fz_matrix& matrix,
              const StreamColour& colour, bool isBold, Glyphs& glyphs);

} // namespace filters
