// Reading and writing files through the modules that registered their formats.
//
//     FileOutcome read = OpenFile("drawing.dxf");
//     if (read.Succeeded()) SaveFile("drawing.pdf");
#pragma once

#include "Core/API/Export.h"
#include "Platform/Host/Ground/Files/FileOutcome.h"
#include "Platform/Host/Output/Export/Scope.h"

#include <string>
#include <vector>

const std::vector<FileFormatRecord>& ImportFormats();
const std::vector<FileFormatRecord>& ExportFormats();

// All that can be read: a module may read TIFF pictures without having registered them, and tells who asks.
std::vector<FileFormatRecord> ReadFormats();

// Whether a file's name fits the patterns of a format: "*.jpg;*.jpeg".
bool FitsName(const FileFormatRecord& format, const std::string& path);

void DropFormatsOf(OwnerCode owner);

// Reads a file into a new document, which is the current one then. Formats that the name fits are tried
// first, then all others, since names may lie.
FileOutcome OpenFile(const std::string& path);

// Reads a file into the current document.
FileOutcome PlaceFile(const std::string& path);

// Has the preview that a file holds drawn, as an open dialog would show it. False when there is none.
bool DrawPreviewOf(const std::string& path, HDC context, const ShortRect& area);

// Writes the current document in the format that the name asks for. Options are the format's own
// ("reso=150"); with them the module asks nothing.
FileOutcome SaveFile(const std::string& path, const ExportScope& scope = {}, const std::string& options = "");
