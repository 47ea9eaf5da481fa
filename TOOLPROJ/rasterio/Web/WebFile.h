// Writing an image as JPEG or GIF: the preview, the encoder, the name of the file.
#pragma once

#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"
#include "TOOLPROJ/rasterio/Web/EncodedImage.h"

#include <memory>

// The flags are those of the Image IO suite's ExportImage. The preview may put other settings in the place of
// these, also of the other format; `file` is pointed at the name with that format's extension.
Status WriteImageAsWebFormat(ImageRef image, std::unique_ptr<CNamedValue>& settings, FileSpec* file,
                             AnyBlock* block, int32_t flags, uint32_t* size);

// An earlier file stays as it is unless all went well.
Status WriteWebFile(const FileSpec* file, int32_t kind, const EncodedImage& encoded);
