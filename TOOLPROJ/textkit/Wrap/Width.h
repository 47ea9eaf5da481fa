// Round objects a text has a fixed width, and not too little of it. When nothing is in its way any more it is
// as wide as before, and grows with its words again if it did; so its wrap shape keeps that.
#pragma once

#include "Core/API/TextRecords.h"

namespace textkit {

constexpr Fixed kKeepsWidth = 0, kGrowsWithWords = -1; // other than a width

// What the text has, or had before its wrap shape.
Fixed FormerWidthOf(ObjectRef object, const TextRecord& text);

void KeepFormerWidth(TextExtension& shape, Fixed width);
void GiveWidthBack(TextRecord& text, Fixed width);

void WidenNarrowFrame(TextRecord& text);

} // namespace textkit
