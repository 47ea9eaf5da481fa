// Reads damaged files with one of the library's own readers, which READER names.
#include "Platform/Imaging/Bytes.h"

#include <new>

#include <zlib.h>

namespace {
std::unique_ptr<PictureSource> Open(auto* read, FileBytes bytes) {
    if constexpr (requires { read(bytes); })
        return read(bytes);
    else
        return read(bytes, CountTiffPages(bytes));
}

void ReadAll(FileBytes bytes) {
    constexpr int64_t kMostPixels = 1 << 22; // a large picture only takes longer
    const std::unique_ptr<PictureSource> picture = Upright(Open(READER, bytes));
    if (!picture || int64_t(picture->header.biWidth) * picture->header.biHeight > kMostPixels) return;
    const size_t rowBytes = (size_t(picture->header.biWidth) * picture->header.biBitCount + 7) / 8;
    for (int32_t y = 0; y < picture->header.biHeight; ++y) {
        picture->Row(y)[rowBytes - 1] ^= 1;
        if (uint8_t* opacity = picture->Opacity()) opacity[picture->header.biWidth - 1] ^= 1;
    }
}

// Damage is to get past the sums, which tell it at once.
std::vector<uint8_t> MendPngSums(FileBytes bytes) {
    std::vector<uint8_t> mended(bytes.begin(), bytes.end());
    for (size_t at = 8; FormatOf(bytes) == kImagingPng && at + 12 <= mended.size();) {
        const size_t length = ByteReader({&mended[at], 4}).BigLong();
        if (length > mended.size() - at - 12) break;
        const uLong sum = crc32(0, &mended[at + 4], uInt(length + 4));
        for (size_t i = 0; i < 4; ++i) mended[at + 8 + length + i] = uint8_t(sum >> (24 - 8 * i));
        at += 12 + length;
    }
    return mended;
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        ReadAll(MendPngSums({data, size}));
    } catch (const ImagingError&) {
    } catch (const std::bad_alloc&) {
    }
    return 0;
}
