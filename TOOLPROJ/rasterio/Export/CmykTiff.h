#pragma once

#include "TOOLPROJ/rasterio/Export/Export.h"

// Writes a CMYK image as a TIFF file with its inks as they are, without compression, at the file's position.
Status WriteCmykTiff(const ExportRequest& request, HostFile* file);
