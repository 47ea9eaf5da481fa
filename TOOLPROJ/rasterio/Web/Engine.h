// Turns an image into a JPEG or GIF file in memory, and into what the preview shows of it.
#pragma once

#include "Core/API/ImageIOSuite.h"

constexpr int32_t kExportPreviewImage = 0x01;    // the file's pixels come back as an image
constexpr int32_t kExportEstimateSize = 0x02;    // its size comes back
constexpr int32_t kExportUpdateColorList = 0x04; // alone: nothing but the palette is made
constexpr int32_t kExportEncode = 0x08;
constexpr int32_t kExportUseColorList = 0x10; // *preview holds the pixels already; transparency changed
constexpr int32_t kExportShowProgress = 0x20;

// `colors` gets a GIF's palette and keeps the transparent marks of colours that are still in it; `histogram`
// is that of the image and spares counting again. These two and `size` may be null.
// What comes back in *preview, also after a failure, and in *encoded is the caller's. Nothing is encoded of
// an image whose mode the format doesn't take.
Status ExportRenderedImage(ImageRef image, ImageRef* preview, CPaletteColorList* colors, uint32_t* size,
                           CTypedValue* settings, EncodedImage** encoded, const ColorHistogram* histogram,
                           int32_t flags);

// The same in a progress display, when the flags ask for one.
Status RenderObjectsToImage(ImageRef image, ImageRef* preview, CPaletteColorList* colors, uint32_t* size,
                            CTypedValue* settings, EncodedImage** encoded, const ColorHistogram* histogram,
                            int32_t flags);
