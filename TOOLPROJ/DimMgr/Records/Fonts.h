// Measures of the document's fonts, the same at every zoom and for every device.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Style.h"

namespace measure {

// A record names its font too, since other documents have other numbers for it.
void SetFont(DimObjectRecord& record, int16_t font);
void RenumberFont(DimObjectRecord& record); // for the current document

Lettering LetteringOf(const DimTextStyle& style, const std::string& unitSymbol);

} // namespace measure
