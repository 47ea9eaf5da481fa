// GEM IMG: bit planes, a set bit is black; a row may stand for several equal ones.
#include "Platform/Imaging/Bytes.h"

#include <algorithm>

namespace {
struct GemHeader {
    size_t patternLength;
    int planes;
    int32_t width, height;
    uint32_t pixelWidth, pixelHeight; // in thousandths of a millimetre
};

GemHeader ReadHeader(ByteReader& reader) {
    reader.BigShort(); // the version
    const uint16_t words = reader.BigShort();
    if (words < 8) throw ImagingError{kImagingDamaged};
    GemHeader header;
    header.planes = reader.BigShort();
    header.patternLength = reader.BigShort();
    header.pixelWidth = reader.BigShort();
    header.pixelHeight = reader.BigShort();
    header.width = reader.BigShort();
    header.height = reader.BigShort();
    reader.Take(size_t(words - 8) * 2);
    if (header.planes != 1 || header.patternLength == 0) throw ImagingError{kImagingUnsupportedBits};
    return header;
}

// One row; answers how many times it stands in the picture.
int32_t ReadRow(ByteReader& reader, const GemHeader& header, std::vector<uint8_t>& row) {
    int32_t times = 1;
    size_t at = 0;
    const auto put = [&](FileBytes bytes) {
        const size_t count = std::min(bytes.size(), row.size() - at);
        std::copy_n(bytes.begin(), count, row.begin() + ptrdiff_t(at));
        at += count;
    };
    while (at < row.size()) {
        const uint8_t code = reader.Byte();
        if (code == 0x80) { // plain bytes
            put(reader.Take(reader.Byte()));
        } else if (code == 0) {
            const uint8_t count = reader.Byte();
            if (count == 0) { // 0, 0, 255, times: the row that follows is repeated
                if (reader.Byte() != 255 || at != 0) throw ImagingError{kImagingDamaged};
                times = std::max<int32_t>(reader.Byte(), 1);
            } else {
                const FileBytes pattern = reader.Take(header.patternLength);
                for (int i = 0; i < count; ++i) put(pattern);
            }
        } else { // a run of all black or all white bytes
            const size_t count = std::min<size_t>(code & 0x7F, row.size() - at);
            std::fill_n(row.begin() + ptrdiff_t(at), count, uint8_t(code & 0x80 ? 255 : 0));
            at += count;
        }
    }
    return times;
}

LONG PixelsPerMeter(uint32_t thousandths) {
    return thousandths ? LONG(1000000 / thousandths) : 0;
}

class GemPicture : public PictureSource {
public:
    explicit GemPicture(FileBytes bytes) : reader(bytes), gem(ReadHeader(reader)) {
        SetSize(gem.width, gem.height);
        SetGreys(1, true);
        header.biXPelsPerMeter = PixelsPerMeter(gem.pixelWidth);
        header.biYPelsPerMeter = PixelsPerMeter(gem.pixelHeight);
        row.resize((size_t(gem.width) + 7) / 8);
    }

    uint8_t* Row(int32_t) override {
        if (times == 0) times = ReadRow(reader, gem, row);
        --times;
        given = row; // the caller may change it
        return given.data();
    }

private:
    ByteReader reader;
    GemHeader gem;
    std::vector<uint8_t> row, given;
    int32_t times = 0; // that the row is still to be given
};
} // namespace

std::unique_ptr<PictureSource> ReadGemImg(FileBytes bytes) {
    return std::make_unique<GemPicture>(bytes);
}
