// Microsoft Paint (MSP): one bit a pixel, a set bit is white. Version 1 has plain rows, version 2 run
// lengths.
#include "Platform/Imaging/Bytes.h"

#include <algorithm>

namespace {
void UnpackRow(FileBytes packed, uint8_t* row, size_t rowBytes) {
    ByteReader reader(packed);
    size_t at = 0;
    while (reader.Left() && at < rowBytes) {
        size_t count = reader.Byte();
        const bool isRun = count == 0;
        if (isRun) count = reader.Byte();
        const FileBytes bytes = reader.Take(isRun ? 1 : count);
        count = std::min(count, rowBytes - at);
        if (isRun)
            std::fill_n(row + at, count, bytes[0]);
        else
            std::copy_n(bytes.begin(), count, row + at);
        at += count;
    }
}

class MicrosoftPaintPicture : public PictureSource {
public:
    explicit MicrosoftPaintPicture(FileBytes bytes) : reader(bytes), lengths({}) {
        isPacked = reader.Take(4)[0] == 'L';
        const int32_t width = reader.LittleShort(), height = reader.LittleShort();
        SetSize(width, height);
        SetGreys(1);
        reader.Take(24);
        if (isPacked) lengths = ByteReader(reader.Take(size_t(height) * 2));
        row.resize((size_t(width) + 7) / 8);
    }

    uint8_t* Row(int32_t) override {
        const size_t length = isPacked ? lengths.LittleShort() : row.size();
        if (!isPacked)
            std::ranges::copy(reader.Take(length), row.begin());
        else if (length == 0)
            std::ranges::fill(row, uint8_t(255)); // an empty row is white
        else
            UnpackRow(reader.Take(length), row.data(), row.size());
        return row.data();
    }

private:
    ByteReader reader, lengths; // the latter of packed rows
    bool isPacked;
    std::vector<uint8_t> row;
};
} // namespace

std::unique_ptr<PictureSource> ReadMicrosoftPaint(FileBytes bytes) {
    return std::make_unique<MicrosoftPaintPicture>(bytes);
}
