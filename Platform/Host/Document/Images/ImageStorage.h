// Raster images as they are stored with objects.
#pragma once

#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Saving.h"

void WriteImage(ImageRef image, ObjectWriter& writer);

// Null when it is damaged or memory is short.
ImageRef ReadImage(ObjectReader& reader);
