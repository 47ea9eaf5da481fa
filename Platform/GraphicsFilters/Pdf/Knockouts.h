#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

#include <set>

namespace filters {

// In a knockout group each thing hides those before it, also where it is transparent itself. These are the
// groups of a page in which that shows, by how many calls the page makes before each.
std::set<size_t> VisibleKnockouts(Session& session, fz_context* context, pdf_page* page,
                                  const fz_matrix& matrix);

} // namespace filters
