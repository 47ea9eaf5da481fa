// Reads values out of a file's bytes; past their end it throws kImagingDamaged.
#pragma once

#include "Platform/Imaging/Picture.h"

class ByteReader {
public:
    explicit ByteReader(FileBytes bytes) : bytes(bytes) {}

    FileBytes Take(size_t count) {
        if (count > bytes.size()) throw ImagingError{kImagingDamaged};
        const FileBytes taken = bytes.first(count);
        bytes = bytes.subspan(count);
        return taken;
    }
    size_t Left() const { return bytes.size(); }

    uint8_t Byte() { return Take(1)[0]; }
    uint16_t BigShort() {
        const FileBytes taken = Take(2);
        return uint16_t(taken[0] << 8 | taken[1]);
    }
    uint16_t LittleShort() {
        const FileBytes taken = Take(2);
        return uint16_t(taken[1] << 8 | taken[0]);
    }
    uint32_t BigLong() {
        const uint32_t high = BigShort();
        return high << 16 | BigShort();
    }

private:
    FileBytes bytes;
};
