// Measures of the document's fonts, the same at every zoom and for every device.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Style.h"
#include "TOOLPROJ/kits/texts/FontParts.h"

namespace measure {

// A record names its font too, since other documents have other numbers for it.
void SetFont(DimObjectRecord& record, int16_t font);
void RenumberFont(DimObjectRecord& record); // for the current document

double WidthOf(const FontPart& part, uint8_t face); // at size 1

Lettering LetteringOf(const DimTextStyle& style, const std::string& unitSymbol);

} // namespace measure
