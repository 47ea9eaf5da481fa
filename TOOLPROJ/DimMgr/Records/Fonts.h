// Measures of the document's fonts, the same at every zoom and for every device.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Style.h"

#include <string>
#include <vector>

namespace measure {

// A record names its font too, since other documents have other numbers for it.
void SetFont(DimObjectRecord& record, int16_t font);
void RenumberFont(DimObjectRecord& record); // for the current document

// A text in the fonts that have its letters. Those of other alphabets, which a unit may have, come in UTF-8.
struct FontPart {
    std::string characters;
    int16_t font;
};
std::vector<FontPart> PartsInFonts(const std::string& text, int16_t font);
double WidthOf(const FontPart& part, uint8_t face); // at size 1

Lettering LetteringOf(const DimTextStyle& style, const std::string& unitSymbol);

} // namespace measure
