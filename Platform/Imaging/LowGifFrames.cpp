#include "Platform/Imaging/LowGifFrames.h"

#include "Platform/Imaging/Bytes.h"

static void SkipColors(ByteReader& reader, uint8_t flags) {
    if (flags & 0x80) reader.Take(size_t(6) << (flags & 7));
}

LowGifFrames::LowGifFrames(FileBytes file) {
    constexpr uint8_t kExtension = 0x21, kFrame = 0x2C, kInterlaced = 0x40;
    ByteReader reader(file);
    try {
        SkipColors(reader, reader.Take(13)[10]);
        for (uint8_t kind; (kind = reader.Byte()) == kExtension || kind == kFrame;) {
            if (kind == kFrame) {
                reader.Take(6); // left, top and width
                const uint16_t height = reader.LittleShort();
                const uint8_t flags = reader.Byte();
                if (flags & kInterlaced && height >= 2 && height <= 4) {
                    if (changedFile.empty()) changedFile.assign(file.begin(), file.end());
                    changedFile[file.size() - reader.Left() - 1] ^= kInterlaced;
                    if (height > 2) outOfOrder.insert(count + 1);
                }
                SkipColors(reader, flags);
            }
            reader.Byte(); // the label or the code size
            while (const uint8_t length = reader.Byte()) reader.Take(length);
            count += kind == kFrame;
        }
    } catch (const ImagingError&) {
        return; // what comes before the damage may still be read
    }
}
