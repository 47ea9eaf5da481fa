// Measures of the document's fonts, the same at every zoom and for every device.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Style.h"

namespace measure {

std::string FontName(int16_t font);
Lettering LetteringOf(const DimTextStyle& style, const std::string& unitSymbol);

} // namespace measure
