#include "Platform/Imaging/GifFrames.h"
#include "Platform/Imaging/Guard.h"

#include <algorithm>
#include <sys/mman.h>
#include <sys/stat.h>

namespace {
// A file's bytes from an offset to its end, wherever its position is.
class MappedFile {
public:
    MappedFile(int32_t file, int32_t offset) {
        struct stat info;
        if (fstat(file, &info) != 0 || offset < 0 || info.st_size <= offset)
            throw ImagingError{kImagingDamaged};
        size = size_t(info.st_size);
        start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
        if (start == MAP_FAILED) throw ImagingError{kImagingNoMemory};
        bytes = FileBytes(static_cast<const uint8_t*>(start), size).subspan(size_t(offset));
    }
    ~MappedFile() { munmap(start, size); }
    MappedFile(const MappedFile&) = delete;
    MappedFile& operator=(const MappedFile&) = delete;

    FileBytes bytes;

private:
    void* start;
    size_t size;
};

// GraphicsMagick finds none when one of them is cut off.
int32_t CountIcons(FileBytes bytes) {
    constexpr size_t kHeaderBytes = 6, kEntryBytes = 16;
    return int32_t(std::min<size_t>(bytes[4] | bytes[5] << 8, (bytes.size() - kHeaderBytes) / kEntryBytes));
}

// Null when GraphicsMagick is to read it.
std::unique_ptr<PictureSource> ReadWithOwnCodec(FileBytes bytes, int32_t format, int32_t image) {
    if (format == kImagingTiff) return ReadTiff(bytes, image);
    if (format == kImagingDcx) return ReadDcx(bytes, image);
    if (format == kImagingGif || format == kImagingIcon) return nullptr;
    if (image > 1) throw ImagingError{kImagingNoPage};
    switch (format) {
    case kImagingPng:
        return ReadPng(bytes);
    case kImagingJpeg:
        return ReadJpeg(bytes);
    case kImagingBmp:
        return ReadBmp(bytes);
    case kImagingTarga:
        return ReadTarga(bytes);
    case kImagingPcx:
        return ReadPcx(bytes);
    case kImagingCals:
        return ReadCals(bytes);
    case kImagingBrooktrout:
        return ReadBrooktrout(bytes);
    case kImagingIoca:
        return ReadIoca(bytes);
    case kImagingAmigaIff:
        return ReadAmigaIff(bytes);
    case kImagingGemImg:
        return ReadGemImg(bytes);
    case kImagingMicrosoftPaint:
        return ReadMicrosoftPaint(bytes);
    default:
        if (MagickNameOf(format)) return nullptr;
        throw ImagingError{kImagingWrongFormat};
    }
}
} // namespace

int32_t ReadFileInfo(int32_t file, int32_t offset, int32_t image, int32_t* format, int32_t* compression,
                     BITMAPINFOHEADER* header) {
    return Guard([&] {
        const MappedFile mapped(file, offset);
        *format = FormatOf(mapped.bytes);
        if (*format == 0) throw ImagingError{kImagingWrongFormat};
        if (compression) *compression = 0;
        if (!header) return;
        if (const auto picture = Upright(ReadWithOwnCodec(mapped.bytes, *format, image)))
            *header = picture->header;
        else if (*format == kImagingGif)
            *header = ReadHeaderWithMagick(GifFrames(mapped.bytes, image).Frame(image).file, "GIF", 1);
        else
            *header = ReadHeaderWithMagick(mapped.bytes, MagickNameOf(*format), image);
    });
}

int32_t CountFilePages(int32_t file, int32_t, int32_t* count) {
    *count = 1;
    return Guard([&] {
        const MappedFile mapped(file, 0);
        const int32_t format = FormatOf(mapped.bytes);
        if (format == kImagingTiff)
            *count = CountTiffPages(mapped.bytes);
        else if (format == kImagingDcx)
            *count = CountDcxPages(mapped.bytes);
        else if (format == kImagingIcon)
            *count = CountIcons(mapped.bytes);
        else if (format == kImagingGif) // GraphicsMagick would decode them all
            *count = GifFrames(mapped.bytes).Count();
        else if (const char* name = MagickNameOf(format))
            *count = CountPagesWithMagick(mapped.bytes, name);
        *count = std::max(*count, 1); // reading it tells what is wrong with a file that has none
    });
}

int32_t ReadImageWithCallbacks(int32_t file, int32_t offset, int32_t image, int32_t, ImagingRow takeRow,
                               ImagingHeaderTaker takeHeader, void* context) {
    return Guard([&] {
        const MappedFile mapped(file, offset);
        const int32_t format = FormatOf(mapped.bytes);
        std::unique_ptr<PictureSource> picture = ReadWithOwnCodec(mapped.bytes, format, image);
        if (!picture)
            picture = format == kImagingGif ? ReadGif(mapped.bytes, image)
                                            : ReadWithMagick(mapped.bytes, MagickNameOf(format), image);
        picture = Upright(std::move(picture));
        const auto* colors = reinterpret_cast<const uint8_t*>(picture->colors);
        if (const int32_t status = takeHeader(context, &picture->header, colors)) throw ImagingError{status};
        for (int32_t y = 0; y < picture->header.biHeight; ++y) {
            uint8_t* const row = picture->Row(y);
            if (const int32_t status = takeRow(context, row, y, picture->Opacity()))
                throw ImagingError{status};
        }
    });
}
