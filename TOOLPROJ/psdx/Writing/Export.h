// The ways in which an image to be written is chosen.
#pragma once

#include "TOOLPROJ/psdx/Module.h"

bool CanExportDocument();

// The host's request, which answers kFile...; that of a script; the menu's command; that of another module.
int32_t ExportDocumentFile(ExportFileParams& request);
Status ExportToFile(const ExportScript& script);
void ExportSelectedImage();
Status WriteImageForModule(const FileSpec* file, ImageRef image, int32_t value);
