// Windows bitmaps without compression; they hold the lowest row first. Of 32 bits a pixel the last 8 mean
// nothing; of 16 each colour has some.
#include "Platform/Imaging/BottomUp.h"
#include "Platform/Imaging/Bytes.h"
#include "Platform/Imaging/Samples.h"

#include <array>

namespace {
constexpr size_t kFileHeaderBytes = 14;
constexpr size_t kFirstRows = 54; // without colours
constexpr DWORD kMasked = 3;      // a compression

size_t StoredRowBytes(const BITMAPINFOHEADER& header) {
    return (size_t(header.biWidth) * header.biBitCount + 31) / 32 * 4;
}

struct Masks {
    DWORD red, green, blue, opacity;
};

class BmpPicture : public PictureOfSamples {
public:
    BmpPicture(const BITMAPINFOHEADER& stored, FileBytes bytes)
        : rows(bytes, StoredRowBytes(stored), std::abs(stored.biHeight), stored.biHeight < 0) {
        SetSize(stored.biWidth, std::abs(stored.biHeight));
        header.biBitCount = stored.biBitCount <= 8 ? stored.biBitCount : 24;
        if (stored.biBitCount != 16) DescribeSamples(stored.biBitCount / 8, false);
        header.biXPelsPerMeter = std::max(stored.biXPelsPerMeter, 0);
        header.biYPelsPerMeter = std::max(stored.biYPelsPerMeter, 0);
    }

    // For pixels of 16 bits.
    void SetMasks(const Masks& masks) {
        const auto level = [](DWORD pixel, DWORD mask) {
            return mask ? uint8_t((uint64_t(pixel & mask) * 255 + mask / 2) / mask) : uint8_t(0);
        };
        for (DWORD pixel = 0; pixel <= 0xFFFF; ++pixel)
            colorOfPixel.push_back(
                {level(pixel, masks.blue), level(pixel, masks.green), level(pixel, masks.red)});
        wideRow.resize(size_t(header.biWidth) * 3);
    }

    uint8_t* Row(int32_t number) override {
        uint8_t* const stored = rows.Take(number);
        if (colorOfPixel.empty()) return TakeSamples(stored);
        for (size_t x = 0; x < size_t(header.biWidth); ++x)
            std::ranges::copy(colorOfPixel[stored[x * 2] | size_t(stored[x * 2 + 1]) << 8], &wideRow[x * 3]);
        return wideRow.data();
    }

private:
    BottomUpRows rows;
    std::vector<std::array<uint8_t, 3>> colorOfPixel;
    std::vector<uint8_t> wideRow;
};

// Of pixels of 16 bits; the file gives them when they aren't five bits each.
Masks MasksOf(const BITMAPINFOHEADER& stored, FileBytes bytes) {
    constexpr DWORD kSizeWithOpacity = 56;
    Masks masks{0x7C00, 0x3E0, 0x1F, 0};
    if (stored.biCompression == BI_RGB) return masks;
    if (bytes.size() < kFirstRows + sizeof masks) throw ImagingError{kImagingDamaged};
    std::memcpy(&masks, bytes.data() + kFirstRows, sizeof masks);
    if (stored.biSize < kSizeWithOpacity) masks.opacity = 0;
    return masks;
}
} // namespace

std::unique_ptr<PictureSource> ReadBmp(FileBytes bytes) {
    BITMAPINFOHEADER stored;
    if (bytes.size() < kFirstRows) throw ImagingError{kImagingDamaged};
    std::memcpy(&stored, bytes.data() + kFileHeaderBytes, sizeof stored);
    const int bits = stored.biBitCount;
    const bool isPlain = stored.biCompression == BI_RGB || (bits == 16 && stored.biCompression == kMasked);
    if (stored.biSize < sizeof stored || !isPlain ||
        (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32))
        return nullptr;
    const Masks masks = bits == 16 ? MasksOf(stored, bytes) : Masks();
    if (masks.opacity) return nullptr;
    CheckSize(stored.biWidth, std::abs(int64_t(stored.biHeight)));

    ByteReader reader(bytes);
    reader.Take(10);
    size_t rowsPlace = reader.LittleShort() | size_t(reader.LittleShort()) << 16;
    const DWORD most = bits <= 8 ? 1u << bits : 0;
    const DWORD colorCount = stored.biClrUsed ? std::min(stored.biClrUsed, most) : most;
    // Some programs don't count the colours when they say where the rows begin.
    if (rowsPlace == kFileHeaderBytes + stored.biSize) rowsPlace += colorCount * sizeof(RGBQUAD);
    if (rowsPlace > bytes.size()) throw ImagingError{kImagingDamaged};
    auto picture = std::make_unique<BmpPicture>(stored, bytes.subspan(rowsPlace));
    if (bits == 16) picture->SetMasks(masks);
    if (bits > 8) return picture;

    picture->header.biClrUsed = colorCount;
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

    std::vector<uint8_t> row(rowBytes);
    WriteBottomUp(file, rowBytes, header.biHeight, [&](uint8_t* place, int32_t number) {
        picture.Take(row, number);
        std::memcpy(place, row.data(), rowBytes);
    });
}
