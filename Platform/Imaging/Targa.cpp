// Targa pictures without compression: grey, with a palette, or with colours and perhaps opacity.
#include "Platform/Imaging/BottomUp.h"
#include "Platform/Imaging/Bytes.h"
#include "Platform/Imaging/Samples.h"

#include <optional>

namespace {
constexpr int kPalette = 1, kColors = 2, kGrey = 3;
constexpr int kFromTheRight = 0x10, kTopDown = 0x20, kOpacityBits = 0x0F; // of the header's last byte

// Some programs say that there is none and write it all the same; others leave these bytes 0.
bool HasOpacity(FileBytes pixels) {
    for (size_t at = 3; at < pixels.size(); at += 4)
        if (pixels[at]) return true;
    return false;
}

class TargaPicture : public PictureOfSamples {
public:
    // Without rows after it for what GraphicsMagick is to read.
    explicit TargaPicture(FileBytes bytes) {
        ByteReader reader(bytes);
        const size_t nameLength = reader.Byte();
        reader.Take(1);
        const int kind = reader.Byte();
        const int firstColor = reader.LittleShort(), colorCount = reader.LittleShort();
        const int colorBits = reader.Byte();
        reader.Take(4);
        const int32_t width = reader.LittleShort(), height = reader.LittleShort();
        const int bits = reader.Byte(), flags = reader.Byte(), opacityBits = flags & kOpacityBits;
        const bool isUsual =
            kind == kColors    ? (bits == 24 && opacityBits == 0) || (bits == 32 && opacityBits % 8 == 0)
            : kind == kPalette ? bits == 8 && colorBits == 24 && firstColor == 0 && colorCount <= 256
                               : kind == kGrey && (bits == 8 || (bits == 16 && opacityBits == 8));
        if (!isUsual || flags & kFromTheRight) return;

        SetSize(width, height);
        reader.Take(nameLength);
        if (kind == kGrey) SetGreys(8);
        if (kind == kPalette) {
            header.biClrUsed = DWORD(colorCount);
            for (int i = 0; i < colorCount; ++i) std::memcpy(&colors[i], reader.Take(3).data(), 3);
        }
        header.biBitCount = kind == kColors ? 24 : 8;
        const FileBytes pixels = reader.Take(reader.Left());
        DescribeSamples(bits / 8, opacityBits == 8 || (bits == 32 && HasOpacity(pixels)));
        rows.emplace(pixels, size_t(width) * size_t(bits) / 8, height, flags & kTopDown);
    }

    uint8_t* Row(int32_t number) override { return TakeSamples(rows->Take(number)); }

    std::optional<BottomUpRows> rows;
};
} // namespace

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
