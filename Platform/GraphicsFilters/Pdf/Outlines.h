// The outlines of a file's letters, and what they tell of its fonts.
#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// By a matrix from ems.
Path OutlineOf(Session& session, fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix);

// Whether a letter stands on feet that are wider than its stems. In ems, with y downwards.
bool HasFeet(const Path& letter);

// From 0 to 1: how much two letters cover alike when both are stretched to the same size.
double Likeness(const Path& letter, const Path& other);

double LeanOf(const Path& letter);
double StemOf(const Path& letter);
} // namespace filters
