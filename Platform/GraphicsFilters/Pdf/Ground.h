#pragma once

#include "Platform/GraphicsFilters/Pdf/Recording.h"

namespace filters {

// Records what a page draws with its first calls to a device, and what `draw` adds there, within the clips
// and groups that are open then. `draw` must hold nothing that has a destructor.
void RecordGround(Session& session, fz_context* context, pdf_page* page, const fz_matrix& matrix,
                  size_t callCount, const std::function<void(fz_device*)>& draw, const Recording& to);

// On white paper, which the blend modes of the page don't see.
void DrawOnPaper(fz_context* context, fz_device* onto, const Recording& page);

} // namespace filters
