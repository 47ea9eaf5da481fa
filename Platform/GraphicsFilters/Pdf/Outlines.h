// The outlines of a file's letters, and what they tell of its fonts.
#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// By a matrix from ems.
Path OutlineOf(Session& session, fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix);
// As if a pen of so many ems had gone round it.
Path BoldOutlineOf(Session& session, fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix,
                   float pen);

// False in damaged fonts.
bool IsReadable(fz_context* context, fz_font* font, int glyph);

// The glyph that a font itself names for a letter; 0 where it doesn't.
int GlyphFor(fz_context* context, fz_font* font, char16_t letter);

// From 0 to 1: how much two letters cover alike when both are stretched to the same size.
double Likeness(const Path& letter, const Path& other);

// How far a letter leans to the right for its height, and how thick its stems are.
double LeanOf(const Path& letter);
double StemOf(const Path& letter);

} // namespace filters
