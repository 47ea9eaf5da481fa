#pragma once

#include "Platform/GraphicsFilters/Pdf/Recording.h"

#include <span>

namespace filters {

// The calls of a page that draw what lies below a part of it.
struct GroundCalls {
    size_t first, end;
    // That haven't ended by then, as the numbers of their calls. What is added there comes into these groups,
    // and so must not have their opacity and blend mode yet.
    std::span<const size_t> openGroups;
};

// Records what these calls of a page draw on a device, and what `draw` adds there, within the clips and
// groups that are open then. `draw` must hold nothing that has a destructor.
void RecordGround(Session& session, fz_context* context, pdf_page* page, const fz_matrix& matrix,
                  const GroundCalls& calls, const std::function<void(fz_device*)>& draw, const Recording& to);

// On white paper, which the blend modes of the page don't see.
void DrawOnPaper(fz_context* context, fz_device* onto, const Recording& page);

} // namespace filters
