// Changed pixels in the list of changes.
#pragma once

#include "Platform/Host/Document/Images/Filters/PixelExchange.h"

// The old pixels come back with undo.
void RecordPixelChange(DocumentRef document, ReplacedPixels&& replaced);
