#include "TOOLPROJ/IMPORT/Requests/ArchivePreview.h"

#include "Platform/Imaging/Picture.h"

#include <cstring>
#include <librevenge-stream/librevenge-stream.h>

namespace import {
namespace {
std::vector<uint8_t> BitmapOf(PictureSource& picture) {
    BITMAPINFOHEADER header = picture.header;
    const size_t colors = header.biBitCount <= 8 ? size_t(1) << header.biBitCount : 0;
    const size_t start = sizeof header + colors * sizeof(RGBQUAD);
    const size_t used = (size_t(header.biWidth) * header.biBitCount + 7) / 8, rowBytes = (used + 3) / 4 * 4;
    header.biClrUsed = 0;
    std::vector<uint8_t> bitmap(start + rowBytes * size_t(header.biHeight));
    std::memcpy(bitmap.data(), &header, sizeof header);
    std::memcpy(bitmap.data() + sizeof header, picture.colors, colors * sizeof(RGBQUAD));
    for (int32_t row = 0; row < header.biHeight; ++row)
        std::memcpy(&bitmap[start + rowBytes * size_t(header.biHeight - 1 - row)], picture.Row(row), used);
    return bitmap;
}
} // namespace

std::vector<uint8_t> ReadArchivePreview(const std::string& path) try {
    constexpr unsigned long kLargest = 1 << 24;
    const struct {
        const char* name;
        std::unique_ptr<PictureSource> (*read)(FileBytes bytes);
    } kPictures[] = {{"previews/thumbnail.png", ReadPng}, {"metadata/thumbnails/thumbnail.bmp", ReadBmp}};

    librevenge::RVNGFileStream archive(path.c_str());
    for (const auto& [name, read] : kPictures) {
        if (!archive.isStructured() || !archive.existsSubStream(name)) continue;
        const std::unique_ptr<librevenge::RVNGInputStream> stream(archive.getSubStreamByName(name));
        unsigned long count = 0;
        const uint8_t* const bytes = stream ? stream->read(kLargest, count) : nullptr;
        if (!bytes) continue;
        if (const std::unique_ptr<PictureSource> picture = read({bytes, count})) return BitmapOf(*picture);
    }
    return {};
} catch (const ImagingError&) {
    return {};
}

} // namespace import
