// Targa pictures, plain or in run lengths: grey, with a palette, or with colours and perhaps opacity.
#include "Platform/Imaging/BottomUp.h"
#include "Platform/Imaging/Bytes.h"
#include "Platform/Imaging/Samples.h"

#include <optional>

namespace {
constexpr int kPalette = 1, kColors = 2, kGrey = 3, kRunLengths = 8;
constexpr int kFromTheRight = 0x10, kTopDown = 0x20, kOpacityBits = 0x0F; // of the header's last byte

// Some programs say that there is none and write it all the same; others leave these bytes 0.
bool HasOpacity(FileBytes pixels) {
    for (size_t at = 3; at < pixels.size(); at += 4)
        if (pixels[at]) return true;
    return false;
}

// A byte tells how many pixels follow, or with its highest bit how often the one that follows is repeated.
std::vector<uint8_t> Unpack(ByteReader reader, size_t pixelBytes, size_t size) {
    std::vector<uint8_t> pixels;
    while (pixels.size() < size) {
        const uint8_t code = reader.Byte();
        const size_t count = (code & 0x7F) + 1u;
        const FileBytes bytes = reader.Take(code & 0x80 ? pixelBytes : count * pixelBytes);
        for (size_t times = code & 0x80 ? count : 1; times > 0; --times)
            pixels.insert(pixels.end(), bytes.begin(), bytes.end());
    }
    return pixels;
}

class TargaPicture : public PictureOfSamples {
public:
    // Without rows after it for what GraphicsMagick is to read.
    explicit TargaPicture(FileBytes bytes) {
        ByteReader reader(bytes);
        const size_t nameLength = reader.Byte();
        reader.Take(1);
        const int storage = reader.Byte(), kind = storage & ~kRunLengths;
        const int firstColor = reader.LittleShort(), colorCount = reader.LittleShort();
        const int colorBits = reader.Byte();
        reader.Take(4);
        const int32_t width = reader.LittleShort(), height = reader.LittleShort();
        const int bits = reader.Byte(), flags = reader.Byte(), opacityBits = flags & kOpacityBits;
        const bool isUsual =
            kind == kColors    ? (bits == 24 && opacityBits == 0) || (bits == 32 && opacityBits % 8 == 0)
            : kind == kPalette ? bits == 8 && colorBits == 24 && firstColor == 0 && colorCount <= 256
                               : kind == kGrey && (bits == 8 || (bits == 16 && opacityBits == 8));
        if (!isUsual) return;

        orientation = TargaOrientation(bytes);
        SetSize(width, height);
        reader.Take(nameLength);
        if (kind == kGrey) SetGreys(8);
        if (kind == kPalette) {
            header.biClrUsed = DWORD(colorCount);
            for (int i = 0; i < colorCount; ++i) std::memcpy(&colors[i], reader.Take(3).data(), 3);
        }
        header.biBitCount = kind == kColors ? 24 : 8;
        const size_t rowBytes = size_t(width) * size_t(bits) / 8;
        if (storage & kRunLengths) unpacked = Unpack(reader, size_t(bits) / 8, rowBytes * size_t(height));
        const FileBytes pixels = storage & kRunLengths ? FileBytes(unpacked) : reader.Take(reader.Left());
        DescribeSamples(bits / 8, opacityBits == 8 || (bits == 32 && HasOpacity(pixels)));
        rows.emplace(pixels, rowBytes, height, flags & kTopDown);
    }

    uint8_t* Row(int32_t number) override { return TakeSamples(rows->Take(number)); }

    std::optional<BottomUpRows> rows;

private:
    std::vector<uint8_t> unpacked;
};
} // namespace

int TargaOrientation(FileBytes bytes) {
    constexpr int kMirrored = 2;
    return ByteReader(bytes).Take(18).back() & kFromTheRight ? kMirrored : 1;
}

std::unique_ptr<PictureSource> ReadTarga(FileBytes bytes) {
    auto picture = std::make_unique<TargaPicture>(bytes);
    return picture->rows ? std::move(picture) : nullptr;
}

void WriteTarga(const PictureOut& picture, int32_t file) {
    // Few programs read transparent greys.
    SamplesOut samples = picture.hasOpacity ? SamplesOut(picture, SamplesOut::kColors)
                                            : SamplesOut(picture, picture.header.biBitCount == 8);
    const bool hasPalette = samples.kind == SamplesOut::kPalette;
    const int kind = hasPalette ? kPalette : samples.kind == SamplesOut::kColors ? kColors : kGrey;
    const int32_t width = picture.header.biWidth, height = picture.header.biHeight;
    const uint16_t sides[] = {uint16_t(width), uint16_t(height)};
    std::vector<uint8_t> start(18);
    start[1] = hasPalette;
    start[2] = uint8_t(kind);
    if (hasPalette) start[6] = 1, start[7] = 24; // 256 colours of 24 bits
    std::memcpy(&start[12], sides, sizeof sides);
    start[16] = uint8_t(samples.Count() * 8);
    start[17] = picture.hasOpacity ? 8 : 0;
    for (int i = 0; hasPalette && i < 256; ++i) {
        const RGBQUAD& color = picture.colors[i];
        start.insert(start.end(), {color.rgbBlue, color.rgbGreen, color.rgbRed});
    }
    WriteBytes(file, start);
    const size_t rowBytes = size_t(width) * size_t(samples.Count());
    WriteBottomUp(file, rowBytes, height,
                  [&](uint8_t* place, int32_t row) { std::memcpy(place, samples.Take(row), rowBytes); });
}
