// Reads damaged files with one of the library's own readers, which READER names.
#include "Platform/Imaging/Picture.h"

#include <new>

namespace {
std::unique_ptr<PictureSource> Open(auto* read, FileBytes bytes) {
    if constexpr (requires { read(bytes); })
        return read(bytes);
    else
        return read(bytes, CountTiffPages(bytes));
}

void ReadAll(FileBytes bytes) {
    constexpr int64_t kMostPixels = 1 << 22; // a large picture only takes longer
    const std::unique_ptr<PictureSource> picture = Open(READER, bytes);
    if (!picture || int64_t(picture->header.biWidth) * picture->header.biHeight > kMostPixels) return;
    const size_t rowBytes = (size_t(picture->header.biWidth) * picture->header.biBitCount + 7) / 8;
    for (int32_t y = 0; y < picture->header.biHeight; ++y) {
        picture->Row(y)[rowBytes - 1] ^= 1;
        if (uint8_t* opacity = picture->Opacity()) opacity[picture->header.biWidth - 1] ^= 1;
    }
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        ReadAll({data, size});
    } catch (const ImagingError&) {
    } catch (const std::bad_alloc&) {
    }
    return 0;
}
