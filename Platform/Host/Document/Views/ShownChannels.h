// What a view shows of an image while it is being painted: the channels that are switched on.
#pragma once

#include "Platform/Host/Document/Views/Images.h"

// One channel alone is shown in grey. Extra channels lay their colour over the image where they are dark.
void ShowChannelsThatAreOn(ImageRef image, RgbImage& shown);
