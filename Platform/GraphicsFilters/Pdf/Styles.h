// Colours and pens as the calls for a page tell them.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// None for what can't be seen.
std::optional<StreamColour> ShownColour(fz_context* context, const Canvas& canvas, fz_colorspace* space,
                                        const float* components, float alpha);

Pen PenOf(Session& session, const fz_stroke_state& stroke, const fz_matrix& matrix,
          const StreamColour& colour);

} // namespace filters
