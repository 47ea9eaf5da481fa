#pragma once

#include "Core/API/ImageDocs.h"
#include "TOOLPROJ/rasterio/Gif/Histogram.h"

#include <span>

// The pixels of a row, as wide as the image: a bitmap, gray, indexed or RGB one.
Status RenderImagePlanes(ImageRef image, int32_t row, std::span<Rgb> colors);
