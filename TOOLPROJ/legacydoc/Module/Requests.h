// What the module does for the host and for other modules.
#pragma once

#include "Core/API/Export.h"

constexpr OwnerCode kToolCodeLegacy = FourCC("zv35");
constexpr OwnerCode kLegacyFileType = FourCC("drw2");

// Both answer in the request.
void OpenLegacyFile(ImportFileParams& request);
void ExportLegacyDocument(ExportFileParams& request);

// Whether the file has a preview, which was drawn.
bool DrawLegacyPreview(const FileSpec* file, HDC context, const ShortRect& area);

// Makes the members of the group with which the records begin into objects of the current layer. The font
// block may be null. -1 for a set that is damaged or comes from a Mac file.
Status ConvertMacroSet(AnyBlock records, AnyBlock data, AnyBlock fonts, bool isFromMac);
