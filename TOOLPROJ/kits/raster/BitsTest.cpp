#include "TOOLPROJ/kits/raster/Bits.h"

#include <gmock/gmock.h>

#include <functional>
#include <vector>

using testing::ElementsAre;

// Every routine is compared with its rule for one pixel, at all bit positions and for short and long rows;
// pixels beside the rectangle must stay.
namespace {
constexpr int kRows = 3, kRowBytes = 9;
using Bitmap = std::vector<uint8_t>; // kRows rows of kRowBytes

uint32_t random = 1;
uint8_t Random() {
    return uint8_t((random = random * 1664525 + 1013904223) >> 24);
}
Bitmap RandomBits() {
    Bitmap bits(kRows * kRowBytes);
    for (auto& byte : bits) byte = Random();
    return bits;
}
bool Get(const Bitmap& bits, int row, int column) {
    return bits[size_t(row * kRowBytes + column / 8)] & (0x80 >> column % 8);
}
void Set(Bitmap& bits, int row, int column, bool value) {
    uint8_t& byte = bits[size_t(row * kRowBytes + column / 8)];
    const uint8_t bit = uint8_t(0x80 >> column % 8);
    byte = uint8_t(value ? byte | bit : byte & ~bit);
}

struct Fixture {
    int pixels, firstOffset, secondOffset, offset;
    Bitmap first = RandomBits(), second = RandomBits(), destination = RandomBits();
    std::vector<uint8_t> weights = std::vector<uint8_t>(size_t(kRows * pixels));
    static constexpr int32_t seed = -(128 * 5 + 9), x = 100, y = 126;
    std::vector<uint8_t> pattern = std::vector<uint8_t>(128 * 128);

    bool First(int row, int i) const { return Get(first, row, firstOffset + i); }
    bool Second(int row, int i) const { return Get(second, row, secondOffset + i); }
    bool Present(int row, int i) const { return Get(destination, row, offset + i); }
    uint8_t Weight(int row, int i) const { return weights[size_t(row * pixels + i)]; }
    uint8_t Threshold(int row, int i) const {
        return pattern[size_t((y + 5 + row) % 128 * 128 + (x + 9 + i) % 128)];
    }
};

void Check(const char* name, const std::function<void(Fixture&, uint8_t*)>& work,
           const std::function<bool(const Fixture&, int row, int i)>& rule) {
    for (int pixels : {1, 2, 7, 8, 9, 31, 40}) {
        for (int offset = 0; offset < 8; ++offset) {
            Fixture fixture{pixels, int(Random() % 8), int(Random() % 8), offset};
            for (auto& weight : fixture.weights) weight = Random();
            for (auto& threshold : fixture.pattern) threshold = Random();
            Bitmap expected = fixture.destination;
            for (int row = 0; row < kRows; ++row)
                for (int i = 0; i < pixels; ++i) Set(expected, row, offset + i, rule(fixture, row, i));
            work(fixture, fixture.destination.data());
            EXPECT_EQ(fixture.destination, expected)
                << name << ", " << pixels << " pixels from bit " << offset;
        }
    }
}
} // namespace

TEST(RasterBits, FollowTheirRulesForEachPixel) {
    Check(
        "copy",
        [](Fixture& f, uint8_t* to) {
            CopyBitRows(kRows, f.pixels, f.first.data(), kRowBytes, f.firstOffset, to, kRowBytes, f.offset);
        },
        [](const Fixture& f, int row, int i) { return f.First(row, i); });
    Check(
        "fill white",
        [](Fixture& f, uint8_t* to) { FillBitRows(kRows, f.pixels, to, kRowBytes, f.offset, 0x80); },
        [](const Fixture&, int, int) { return false; });
    Check(
        "invert", [](Fixture& f, uint8_t* to) { InvertBitRows(kRows, f.pixels, to, kRowBytes, f.offset); },
        [](const Fixture& f, int row, int i) { return !f.Present(row, i); });
    Check(
        "paint black",
        [](Fixture& f, uint8_t* to) {
            PaintBitsFromMask(kRows, f.pixels, f.weights.data(), f.pixels, to, kRowBytes, f.offset, 0);
        },
        [](const Fixture& f, int row, int i) { return f.Weight(row, i) >= 128 || f.Present(row, i); });
    Check(
        "select",
        [](Fixture& f, uint8_t* to) {
            MaskSelectBitRows(kRows, f.pixels, f.first.data(), kRowBytes, f.firstOffset, f.weights.data(),
                              f.pixels, f.second.data(), kRowBytes, f.secondOffset, to, kRowBytes, f.offset);
        },
        [](const Fixture& f, int row, int i) {
            return f.Weight(row, i) >= 128 ? f.Second(row, i) : f.First(row, i);
        });
    Check(
        "dissolve select",
        [](Fixture& f, uint8_t* to) {
            DissolveSelectBitRows(kRows, f.pixels, f.first.data(), kRowBytes, f.firstOffset, f.weights.data(),
                                  f.pixels, f.second.data(), kRowBytes, f.secondOffset, to, kRowBytes,
                                  f.offset, f.seed, f.x, f.y, f.pattern.data());
        },
        [](const Fixture& f, int row, int i) {
            return f.Threshold(row, i) < f.Weight(row, i) ? f.Second(row, i) : f.First(row, i);
        });
    Check(
        "dissolve white paint",
        [](Fixture& f, uint8_t* to) {
            DissolvePaintBitRows(kRows, f.pixels, f.weights.data(), f.pixels, to, kRowBytes, f.offset, 0x80,
                                 -f.seed, f.x, f.y, f.pattern.data());
        },
        [](const Fixture& f, int row, int i) {
            return f.Threshold(row, i) >= f.Weight(row, i) && f.Present(row, i);
        });
    Check(
        "dissolve over a source",
        [](Fixture& f, uint8_t* to) {
            DissolveBitRows(kRows, f.pixels, f.first.data(), kRowBytes, f.firstOffset, f.weights.data(),
                            f.pixels, to, kRowBytes, f.offset, 0, f.seed, f.x, f.y, f.pattern.data());
        },
        [](const Fixture& f, int row, int i) {
            return f.Threshold(row, i) < f.Weight(row, i) || f.First(row, i);
        });
    Check(
        "dissolve by one weight",
        [](Fixture& f, uint8_t* to) {
            DissolveCopyBitRows(kRows, f.pixels, f.first.data(), kRowBytes, f.firstOffset, to, kRowBytes,
                                f.offset, 0, 90, f.seed, f.x, f.y, f.pattern.data());
        },
        [](const Fixture& f, int row, int i) { return f.Threshold(row, i) < 90 || f.First(row, i); });
}

TEST(RasterBits, PackAndUnpack) {
    const uint8_t bytes[10] = {0, 255, 127, 128, 1, 200, 0, 0, 255, 0};
    uint8_t bits[3] = {0xff, 0xff, 0xff};
    PackBitRows(1, 10, bytes, 10, bits, 2);
    EXPECT_THAT(bits, ElementsAre(0b10101011, 0b01000000, 0xff));

    uint8_t back[10];
    UnpackBitRows(1, 8, bits, 2, back, 10, 2);
    EXPECT_THAT(std::vector<uint8_t>(back, back + 8), ElementsAre(0, 255, 0, 255, 0, 0, 255, 0));

    uint8_t marked[10] = {7, 7, 7, 7, 7, 7, 7, 7, 7, 7};
    MarkBytesFromBits(1, 9, bits, 2, 1, marked, 10, 0x80);
    EXPECT_THAT(marked, ElementsAre(7, 255, 7, 255, 7, 255, 255, 7, 255, 7));
    MarkBytesFromBits(1, 9, bits, 2, 1, marked, 10, 0);
    EXPECT_THAT(marked, ElementsAre(255, 255, 255, 255, 255, 255, 255, 255, 255, 7));
}

TEST(RasterBits, OutlineKeepsTheBorder) {
    // Black from the left edge to the eleventh pixel of eleven; what lies behind them in the source is black
    // too.
    const std::vector<uint8_t> solid(2 * 5, 0xff);
    std::vector<uint8_t> outline(2 * 5, 0x55);
    OutlineBitMask(5, 11, solid.data(), outline.data(), 2, 2);
    EXPECT_THAT(outline, ElementsAre(0xff, 0xe0, 0x80, 0x20, 0x80, 0x20, 0x80, 0x20, 0xff, 0xe0));

    std::vector<uint8_t> untouched(4, 0x55);
    OutlineBitMask(2, 11, solid.data(), untouched.data(), 2, 2);
    EXPECT_THAT(untouched, ElementsAre(0x55, 0x55, 0x55, 0x55));
}
