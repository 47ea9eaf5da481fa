// The host's own document file, *.orvane: a header with the version and a checksum, then the document in the
// saved form of objects (Objects/Saving.h). It is opened, placed and saved through Export/Formats.h, like the
// formats of modules.
#pragma once

#include "Platform/Host/Ground/Files/FileOutcome.h"

#include <span>

constexpr OwnerCode kDocumentFileOwner = FourCC("Orvn");
FileFormatRecord DocumentFileFormat();

// These work on the current document, which is a new one for opening.
FileOutcome OpenDocumentFile(const std::string& path);
FileOutcome PlaceDocumentFile(const std::string& path); // the objects of the page that it was saved on
FileOutcome SaveDocumentFile(const std::string& path);

struct DocumentFileHeader {
    char mark[8];
    uint16_t version;
    int16_t byteOrder; // of what modules wrote
    uint32_t reserved;
    uint64_t checksum; // of all that follows
};
static_assert(sizeof(DocumentFileHeader) == 24);

DocumentFileHeader HeaderFor(std::span<const uint8_t> body);
