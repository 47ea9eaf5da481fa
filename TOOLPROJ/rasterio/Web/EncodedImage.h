#pragma once

#include "Core/API/ImageDocs.h"
#include "Core/API/ZVTOOL.h"

#include <vector>

// A whole JPEG or GIF file in memory.
class EncodedImage {
public:
    explicit EncodedImage(std::vector<uint8_t> bytes) : bytes(std::move(bytes)) {}

    uint32_t GetEncodedSize() const { return uint32_t(bytes.size()); }
    Status WriteToStream(StreamRef stream) const {
        return host->WriteStreamBytes(stream, bytes.data(), GetEncodedSize());
    }

    const std::vector<uint8_t> bytes;
};

// Both formats keep their sizes in 16 bits.
inline bool FitsWebFormats(const ImageDoc& image) {
    constexpr int32_t kLongestSide = 65535;
    return image.width >= 1 && image.width <= kLongestSide && image.height >= 1 &&
           image.height <= kLongestSide;
}
