// Japanese text: a /Type0 font with a Shift-JIS CMap over a CID font, which is named but never embedded.
#pragma once

#include "TOOLPROJ/PDF/Fonts/FontRecord.h"

#include <span>

// Gives the record its subtypes, the CMap for the view's direction of writing, and its widths.
void MakeComposite(FontRecord& font, NameId descendantSubtype, bool isMonospaced);

FontRecord LoadCompositeFallback();

// The /W array. Without widths the single-byte characters get half of the default.
std::unique_ptr<CPdfArray> BuildCidWidthArray(std::span<const CidWidth> widths, int32_t defaultWidth);
