// Document files that were changed on purpose.
#pragma once

#include "Platform/Host/Document/Documents/File/DocumentFile.h"

#include <cstring>
#include <vector>

// Puts the checksum right, so that what is wrong with the rest is read. False when there is none.
inline bool RenewChecksum(std::vector<uint8_t>& file) {
    constexpr size_t kHeaderSize = sizeof(DocumentFileHeader), kSumSize = sizeof(uint64_t);
    if (file.size() < kHeaderSize + kSumSize) return false;
    DocumentFileHeader header;
    std::memcpy(&header, file.data(), kHeaderSize);
    const bool comesFirst = header.version == kSumComesFirst;
    Checksum sum(header.version);
    sum.Add(std::span(file).subspan(kHeaderSize + (comesFirst ? kSumSize : 0),
                                    file.size() - kHeaderSize - kSumSize));
    const uint64_t right = sum.Value();
    std::memcpy(&file[comesFirst ? kHeaderSize : file.size() - kSumSize], &right, kSumSize);
    return true;
}
