// What the document's window shows of an image while it is being painted: the channels that are switched on.
#pragma once

#include "Platform/Host/Document/Views/Images.h"

// The colours that are switched off, a bit each. They count as nothing.
uint32_t HiddenColors(ImageRef image);
uint8_t NothingOf(ImageMode mode, int32_t color);

// One channel alone is shown in grey. Extra channels lay their colour over the image where they are dark.
void ShowChannelsThatAreOn(ImageRef image, RgbImage& shown);
