#include "Platform/Imaging/GifFrames.h"

#include "Platform/Imaging/Bytes.h"

static void SkipColors(ByteReader& reader, uint8_t flags) {
    if (flags & 0x80) reader.Take(size_t(6) << (flags & 7));
}

GifFrames::GifFrames(FileBytes file, int32_t last) : file(file) {
    constexpr uint8_t kExtension = 0x21, kFrame = 0x2C;
    ByteReader reader(file);
    const auto place = [&] { return file.size() - reader.Left(); };
    try {
        SkipColors(reader, reader.Take(13)[10]);
        headerEnd = place();
        for (uint8_t kind; Count() < last && ((kind = reader.Byte()) == kExtension || kind == kFrame);) {
            size_t flags = 0;
            isCut = kind == kFrame;
            if (kind == kFrame) {
                reader.Take(8); // its place and size
                flags = place();
                SkipColors(reader, reader.Byte());
            }
            reader.Byte(); // the label or the code size
            while (const uint8_t length = reader.Byte()) reader.Take(length);
            if (kind == kFrame) frames.push_back({flags, place()});
            isCut = false;
        }
    } catch (const ImagingError&) {
        return; // what comes before the damage may still be read
    }
}

GifFrames::Single GifFrames::Frame(int32_t number) const {
    constexpr uint8_t kInterlaced = 0x40, kEnd = 0x3B;
    if (number < 1 || size_t(number) > frames.size() + 1) throw ImagingError{kImagingNoPage};
    const size_t start = number == 1 ? headerEnd : frames[size_t(number - 2)].end;
    const bool isWhole = size_t(number) <= frames.size();
    const size_t end = isWhole ? frames[size_t(number - 1)].end : file.size();
    Single single{{file.begin(), file.begin() + ptrdiff_t(headerEnd)}, false};
    single.file.insert(single.file.end(), file.begin() + ptrdiff_t(start), file.begin() + ptrdiff_t(end));
    if (!isWhole) return single;

    // GraphicsMagick takes interlaced frames of two to four rows for damaged, since they have empty passes.
    uint8_t* const flags = &single.file[headerEnd + frames[size_t(number - 1)].flags - start];
    const int height = flags[-2] | flags[-1] << 8;
    if (*flags & kInterlaced && height >= 2 && height <= 4) {
        *flags ^= kInterlaced;
        single.isOutOfOrder = height > 2;
    }
    single.file.push_back(kEnd);
    return single;
}
