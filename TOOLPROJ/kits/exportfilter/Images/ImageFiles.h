// Images as files of their own, beside a page that refers to them. One that fails leaves no file.
#pragma once

#include "Core/API/ImageIOSuite.h"
#include "TOOLPROJ/kits/exportfilter/Images/DrawPrimitive.h"

bool ExportObjectAsGif(DrawPrimitive& image, FileSpec* file, const GifExportSettings& settings);
bool ExportObjectAsJpeg(DrawPrimitive& image, FileSpec* file, const JpegExportSettings& settings);
bool WriteImageFile(const ImagePrimitive& image, FileSpec* file);
