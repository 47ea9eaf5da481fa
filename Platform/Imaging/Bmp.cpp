// Windows bitmaps without compression, up to 24 bits; they hold the lowest row first.
#include "Platform/Imaging/Bytes.h"

#include <algorithm>
#include <cstring>
#include <unistd.h>

namespace {
constexpr size_t kFileHeaderBytes = 14;
constexpr size_t kFirstRows = 54; // without colours

size_t StoredRowBytes(const BITMAPINFOHEADER& header) {
    return (size_t(header.biWidth) * header.biBitCount + 31) / 32 * 4;
}

class BmpPicture : public PictureSource {
public:
    BmpPicture(const BITMAPINFOHEADER& stored, FileBytes rows) : rows(rows) {
        isTopDown = stored.biHeight < 0;
        SetSize(stored.biWidth, std::abs(int64_t(stored.biHeight)));
        header.biBitCount = stored.biBitCount;
        header.biXPelsPerMeter = std::max(stored.biXPelsPerMeter, 0);
        header.biYPelsPerMeter = std::max(stored.biYPelsPerMeter, 0);
        row.resize(StoredRowBytes(header));
        if (rows.size() / row.size() < size_t(header.biHeight)) throw ImagingError{kImagingDamaged};
    }

    uint8_t* Row(int32_t number) override {
        const size_t stored = size_t(isTopDown ? number : header.biHeight - 1 - number);
        std::memcpy(row.data(), rows.data() + stored * row.size(), row.size());
        return row.data();
    }

private:
    FileBytes rows;
    std::vector<uint8_t> row;
    bool isTopDown;
};
} // namespace

std::unique_ptr<PictureSource> ReadBmp(FileBytes bytes) {
    BITMAPINFOHEADER stored;
    if (bytes.size() < kFirstRows) throw ImagingError{kImagingDamaged};
    std::memcpy(&stored, bytes.data() + kFileHeaderBytes, sizeof stored);
    const int bits = stored.biBitCount;
    if (stored.biSize < sizeof stored || stored.biCompression != BI_RGB ||
        (bits != 1 && bits != 4 && bits != 8 && bits != 24))
        return nullptr;

    ByteReader reader(bytes);
    reader.Take(10);
    const size_t rowsPlace = reader.LittleShort() | size_t(reader.LittleShort()) << 16;
    if (rowsPlace > bytes.size()) throw ImagingError{kImagingDamaged};
    auto picture = std::make_unique<BmpPicture>(stored, bytes.subspan(rowsPlace));
    if (bits > 8) return picture;

    const DWORD most = 1u << bits;
    picture->header.biClrUsed = stored.biClrUsed ? std::min(stored.biClrUsed, most) : most;
    reader.Take(stored.biSize);
    std::ranges::copy(reader.Take(picture->header.biClrUsed * sizeof(RGBQUAD)),
                      reinterpret_cast<uint8_t*>(picture->colors));
    return picture;
}

void WriteBmp(const PictureOut& picture, int32_t file) {
    BITMAPINFOHEADER header = picture.header;
    const size_t rowBytes = StoredRowBytes(header), height = size_t(header.biHeight);
    if (rowBytes * height > INT32_MAX) throw ImagingError{kImagingUnsupportedBits};
    header.biClrUsed = header.biBitCount <= 8 ? 1u << header.biBitCount : 0;
    header.biSizeImage = DWORD(rowBytes * height);
    const uint32_t rowsPlace = uint32_t(kFirstRows + header.biClrUsed * sizeof(RGBQUAD));
    const uint32_t sizes[] = {uint32_t(rowsPlace + rowBytes * height), 0, rowsPlace};

    std::vector<uint8_t> start(rowsPlace);
    start[0] = 'B', start[1] = 'M';
    std::memcpy(&start[2], sizes, sizeof sizes);
    std::memcpy(&start[kFileHeaderBytes], &header, sizeof header);
    std::memcpy(start.data() + kFirstRows, picture.colors, rowsPlace - kFirstRows);
    WriteBytes(file, start);

    // Some rows at a time, from the end of the file upwards.
    const off_t begin = lseek(file, 0, SEEK_CUR);
    const size_t most = std::max<size_t>((1 << 20) / rowBytes, 1);
    std::vector<uint8_t> row(rowBytes), band;
    for (size_t top = 0; top < height; top += most) {
        const size_t count = std::min(most, height - top);
        band.resize(count * rowBytes);
        for (size_t y = 0; y < count; ++y) {
            picture.Take(row, int32_t(top + y));
            std::ranges::copy(row, band.end() - ptrdiff_t((y + 1) * rowBytes));
        }
        lseek(file, begin + off_t((height - top - count) * rowBytes), SEEK_SET);
        WriteBytes(file, band);
    }
    lseek(file, begin + off_t(rowBytes * height), SEEK_SET);
}
