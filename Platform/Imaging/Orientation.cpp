// Cameras store a picture as the sensor lay, and say how it is to be shown.
#include "Platform/Imaging/Picture.h"

#include <algorithm>
#include <cstring>

namespace {
// From a pixel as it is shown to the stored one: row and column are exchanged, then counted from the far
// side.
struct Turn {
    bool exchanges, fromRight, fromBottom;
};
constexpr Turn kTurns[] = {{false, true, false}, {false, true, true}, {false, false, true},
                           {true, false, false}, {true, false, true}, {true, true, true},
                           {true, true, false}}; // 2 to 8

class TurnedPicture : public PictureSource {
public:
    TurnedPicture(std::unique_ptr<PictureSource> picture, Turn turn)
        : stored(std::move(picture)), turn(turn), width(size_t(stored->header.biWidth)),
          height(size_t(stored->header.biHeight)), bits(stored->header.biBitCount),
          rowBytes((width * bits + 7) / 8) {
        header = stored->header;
        std::ranges::copy(stored->colors, colors);
        if (!turn.exchanges) return;
        std::swap(header.biWidth, header.biHeight);
        std::swap(header.biXPelsPerMeter, header.biYPelsPerMeter);
    }

    uint8_t* Row(int32_t number) override {
        if (pixels.empty()) ReadAll();
        const size_t count = size_t(header.biWidth);
        row.assign((count * bits + 7) / 8, 0);
        opacityRow.resize(opacity.empty() ? 0 : count);
        for (size_t i = 0; i < count; ++i) {
            size_t x = turn.exchanges ? size_t(number) : i, y = turn.exchanges ? i : size_t(number);
            if (turn.fromRight) x = width - 1 - x;
            if (turn.fromBottom) y = height - 1 - y;
            CopyPixel(&pixels[y * rowBytes], x, i);
            if (!opacity.empty()) opacityRow[i] = opacity[y * width + x];
        }
        return row.data();
    }
    uint8_t* Opacity() override { return opacityRow.empty() ? nullptr : opacityRow.data(); }

private:
    // Memory grows with the rows that are really there, whatever size a damaged file claims.
    void ReadAll() {
        for (size_t y = 0; y < height; ++y) {
            const uint8_t* const from = stored->Row(int32_t(y));
            pixels.insert(pixels.end(), from, from + rowBytes);
            if (const uint8_t* const levels = stored->Opacity())
                opacity.insert(opacity.end(), levels, levels + width);
        }
    }

    void CopyPixel(const uint8_t* from, size_t x, size_t to) {
        if (bits >= 8) {
            std::memcpy(&row[to * bits / 8], from + x * bits / 8, bits / 8);
            return;
        }
        const auto shift = [this](size_t column) { return 8 - bits - column * bits % 8; };
        row[to * bits / 8] |= uint8_t((from[x * bits / 8] >> shift(x) & ((1 << bits) - 1)) << shift(to));
    }

    const std::unique_ptr<PictureSource> stored;
    const Turn turn;
    const size_t width, height, bits, rowBytes; // of the stored picture
    std::vector<uint8_t> pixels, opacity, row, opacityRow;
};
} // namespace

std::unique_ptr<PictureSource> Upright(std::unique_ptr<PictureSource> picture) {
    if (!picture || picture->orientation < 2 || picture->orientation > 8) return picture;
    const Turn turn = kTurns[picture->orientation - 2];
    return std::make_unique<TurnedPicture>(std::move(picture), turn);
}
