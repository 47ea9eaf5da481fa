// Raster images as they are stored with objects.
#pragma once

#include "Platform/Host/Images/Images.h"
#include "Platform/Host/Objects/Saving.h"

void WriteImage(ImageRef image, ObjectWriter& writer);

// Null when it is damaged or memory is short.
ImageRef ReadImage(ObjectReader& reader);
