// Pictures in metafiles.
#pragma once

#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"

// The part of a picture that a record paints, as it lies on the page; empty when there is none.
RgbImage PixelsOf(const gdi::PictureCall& call, bool isMirrored, bool isUpsideDown);

// What the context's hatch or pattern looks like from afar, on white.
COLORREF ShadeOfBrush(HDC dc);

// Makes the pixels of one grey transparent, black or white.
void LeaveOut(RgbImage& image, uint8_t level);
