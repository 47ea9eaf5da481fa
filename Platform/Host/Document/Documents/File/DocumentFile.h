// The host's own document file, *.orvane: a header, the document in the saved form of objects
// (Objects/Saving.h), and its checksum. It is opened, placed and saved through Export/Formats.h, like the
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
};
static_assert(sizeof(DocumentFileHeader) == 16);

// Files of version 1 have their checksum before the saved form, all others behind it.
constexpr uint16_t kSumComesFirst = 1;

// Of the saved form, piece by piece.
class Checksum {
public:
    explicit Checksum(uint16_t version);
    void Add(std::span<const uint8_t> bytes);
    uint64_t Value() const { return sum; }

private:
    const bool isOld;
    uint64_t sum;
};
