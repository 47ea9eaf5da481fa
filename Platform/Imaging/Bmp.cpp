// Windows bitmaps, which hold the lowest row first; those with run lengths are only written. Of 32 bits a
// pixel the last 8 mean nothing; of 16 each colour has some.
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

namespace {
// The headers and colours, in front of so many bytes of pixels.
void WriteStart(const PictureOut& picture, DWORD compression, size_t pixelBytes, int32_t file) {
    BITMAPINFOHEADER header = picture.header;
    header.biCompression = compression;
    header.biClrUsed = header.biBitCount <= 8 ? 1u << header.biBitCount : 0;
    header.biSizeImage = DWORD(pixelBytes);
    const uint32_t rowsPlace = uint32_t(kFirstRows + header.biClrUsed * sizeof(RGBQUAD));
    if (pixelBytes > INT32_MAX - rowsPlace) throw ImagingError{kImagingUnsupportedBits};
    const uint32_t sizes[] = {uint32_t(rowsPlace + pixelBytes), 0, rowsPlace};

    std::vector<uint8_t> start(rowsPlace);
    start[0] = 'B', start[1] = 'M';
    std::memcpy(&start[2], sizes, sizeof sizes);
    std::memcpy(&start[kFileHeaderBytes], &header, sizeof header);
    std::memcpy(start.data() + kFirstRows, picture.colors, rowsPlace - kFirstRows);
    WriteBytes(file, start);
}

// Runs are a length and a byte. What hardly repeats itself is a plain stretch: 0, its length, its bytes, and
// one more when they are odd.
void PackRow(std::vector<uint8_t>& bytes, FileBytes row) {
    constexpr size_t kMost = 255, kLeastPlain = 3, kRunInPlain = 4;
    const auto runAt = [&](size_t at) {
        size_t end = at + 1;
        while (end < row.size() && row[end] == row[at] && end - at < kMost) ++end;
        return end - at;
    };
    for (size_t at = 0; at < row.size();) {
        size_t end = at, runs = 0;
        for (size_t run; end < row.size(); end += run, ++runs)
            if (run = runAt(end); run > kRunInPlain || end + run - at > kMost) break;
        if (end == at) end += runAt(at);
        const size_t plain = end - at;
        if (plain >= kLeastPlain && 2 + plain + plain % 2 < 2 * runs) {
            bytes.insert(bytes.end(), {0, uint8_t(plain)});
            bytes.insert(bytes.end(), row.begin() + ptrdiff_t(at), row.begin() + ptrdiff_t(end));
            if (plain % 2) bytes.push_back(0);
            at = end;
        }
        for (size_t run; at < end; at += run) {
            run = runAt(at);
            bytes.insert(bytes.end(), {uint8_t(run), row[at]});
        }
    }
}

void WritePacked(const PictureOut& picture, int32_t file) {
    constexpr uint8_t kEndOfRow[] = {0, 0}, kEnd[] = {0, 1};
    // The rows come from the top, and the lowest is written first.
    std::vector<std::vector<uint8_t>> rows(size_t(picture.header.biHeight));
    std::vector<uint8_t> row(picture.RowBytes());
    size_t size = sizeof kEnd;
    for (size_t number = 0; number < rows.size(); ++number) {
        picture.Take(row, int32_t(number));
        std::vector<uint8_t>& packed = rows[rows.size() - 1 - number];
        PackRow(packed, row);
        packed.insert(packed.end(), std::begin(kEndOfRow), std::end(kEndOfRow));
        packed.shrink_to_fit();
        size += packed.size();
    }
    WriteStart(picture, BI_RLE8, size, file);
    for (const std::vector<uint8_t>& packed : rows) WriteBytes(file, packed);
    WriteBytes(file, kEnd);
}
} // namespace

void WriteBmp(const PictureOut& picture, int32_t option, int32_t file) {
    if (option == kBmpCompressed && picture.header.biBitCount == 8) return WritePacked(picture, file);
    const size_t rowBytes = StoredRowBytes(picture.header);
    WriteStart(picture, BI_RGB, rowBytes * size_t(picture.header.biHeight), file);
    std::vector<uint8_t> row(rowBytes);
    WriteBottomUp(file, rowBytes, picture.header.biHeight, [&](uint8_t* place, int32_t number) {
        picture.Take(row, number);
        std::memcpy(place, row.data(), rowBytes);
    });
}
