#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/kits/raster/Blend.h"
#include "TOOLPROJ/kits/raster/Hls.h"
#include "TOOLPROJ/kits/raster/Matte.h"

#include <gmock/gmock.h>

#include <vector>

using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

// The conversion as it is defined, in plain integers.
namespace {
Hls DefinedHls(int red, int green, int blue) {
    const int highest = std::max({red, green, blue});
    const int lowest = std::min({red, green, blue});
    const int lightness = (highest + lowest) / 2;
    if (highest == lowest) return {0, 0, lightness};
    const int range = highest - lowest;
    const int saturation = range * 255 / (lightness <= 127 ? highest + lowest : 510 - highest - lowest);
    const int hue = red == highest     ? (green - blue) * 60 / range
                    : green == highest ? (blue - red) * 60 / range + 120
                                       : (red - green) * 60 / range + 240;
    return {hue < 0 ? hue + 360 : hue, saturation, lightness};
}
int DefinedChannel(int low, int high, int hue) {
    if (hue > 360) hue -= 360;
    if (hue < 0) hue += 360;
    if (hue < 60) return low + (high - low) * hue / 60;
    if (hue < 180) return high;
    if (hue < 240) return low + (high - low) * (240 - hue) / 60;
    return low;
}
} // namespace

TEST(RasterColor, HlsIsExact) {
    for (int red = 0; red < 256; red += 3) {
        for (int green = 0; green < 256; green += 5) {
            for (int blue = 0; blue < 256; blue += 5) {
                const Hls expected = DefinedHls(red, green, blue);
                const Hls color = HlsOf({red, green, blue});
                ASSERT_EQ(color.hue, expected.hue) << red << ' ' << green << ' ' << blue;
                ASSERT_EQ(color.saturation, expected.saturation) << red << ' ' << green << ' ' << blue;
                ASSERT_EQ(color.lightness, expected.lightness) << red << ' ' << green << ' ' << blue;
            }
        }
    }
    for (int16_t hue = -120; hue <= 480; ++hue)
        for (int16_t high : {0, 1, 100, 254, 255})
            ASSERT_EQ(HueToChannel(0, high, hue), DefinedChannel(0, high, hue)) << hue << ' ' << high;
}

TEST(RasterColor, SingleColors) {
    int16_t hue = 55, saturation, lightness;
    RgbToHls(90, 90, 90, &hue, &saturation, &lightness);
    EXPECT_THAT(std::vector<int>({hue, saturation, lightness}), ElementsAre(55, 0, 90));
    RgbToHls(255, 0, 128, &hue, &saturation, &lightness);
    EXPECT_THAT(std::vector<int>({hue, saturation, lightness}), ElementsAre(330, 255, 127));

    int16_t red, green, blue;
    HlsToRgb(0, 255, 127, &red, &green, &blue);
    EXPECT_THAT(std::vector<int>({red, green, blue}), ElementsAre(254, 0, 0));
    HlsToRgb(200, 0, 177, &red, &green, &blue);
    EXPECT_THAT(std::vector<int>({red, green, blue}), ElementsAre(177, 177, 177));
}

TEST(RasterColor, LabDirections) {
    struct Case {
        uint8_t a, b;
        int hue, chroma;
    };
    const Case cases[] = {
        {128, 128, 0, 0},
        {255, 128, 0, 65535 * 127 / 128},
        {128, 228, 16384, 51199},
        {28, 128, 32768, 51199},
        {128, 28, 49152, 51199},
        {228, 228, 8192, 51199},
        {228, 78, 65536 - 4096, 51199},
        {28, 78, 32768 + 4096, 51199},
        {78, 228, 32768 - 12288, 51199},
    };
    for (const Case& tested : cases) {
        const uint8_t lab[3] = {200, tested.a, tested.b};
        Lch16 lch;
        ConvertLabToLch16(lab, &lch);
        EXPECT_EQ(lch.hue, tested.hue);
        EXPECT_EQ(lch.chroma, tested.chroma);
        uint8_t back[3];
        ConvertLch16ToLab(&lch, back);
        EXPECT_NEAR(back[0], 200, 1);
        EXPECT_NEAR(back[1], tested.a, 2);
        EXPECT_NEAR(back[2], tested.b, 2);
    }
    const Lch16 strongest{0, 65535, 0};
    uint8_t lab[3];
    ConvertLch16ToLab(&strongest, lab);
    EXPECT_THAT(lab, ElementsAre(0, 255, 128));

    int16_t hue, chroma, lightness;
    LabToHueChroma(255, 228, 127, &hue, &chroma, &lightness);
    EXPECT_THAT(std::vector<int>({hue, chroma, lightness}), ElementsAre(360, 199, 255));
}

TEST(RasterColor, RowsToGray) {
    const uint8_t pixels[12] = {255, 255, 255, 255, 255, 0, 0, 200, 10, 40, 21, 100};
    uint8_t gray[3];
    ConvertRgbRowsToGray(1, 3, pixels, 0, 4, 1, gray, 0);
    EXPECT_THAT(gray, ElementsAre(255, 77, (77 * 10 + 150 * 40 + 28 * 21) / 255));
    ComputeAlphaMeanRows(1, 3, pixels, 0, 4, 1, gray, 0);
    EXPECT_THAT(gray, ElementsAre(255, 67, 10)); // a third of 200 and 71 x 100 / 765, rounded up
    uint8_t desaturated[12];
    DesaturateRgbaRows(1, 3, pixels, 0, desaturated, 0);
    EXPECT_THAT(desaturated, ElementsAre(255, 255, 255, 255, 127, 127, 127, 200, 25, 25, 25, 100));
}

static Bytes Blended(BlendRowsMasked* blend, const Bytes& pixels, const Bytes& mask, const Bytes& paint) {
    Bytes result(pixels.size());
    blend(1, int32_t(mask.size()), pixels.data(), 0, mask.data(), 0, result.data(), 0, paint.data());
    return result;
}

TEST(RasterBlend, ChangesOnlyItsProperties) {
    const Bytes orange{200, 100, 0};
    const Bytes gray{90, 90, 90};
    const Bytes full{255}, half{128}, none{0};
    const Bytes blue{0, 0, 255};

    EXPECT_EQ(Blended(BlendHueRowsMasked, orange, full, blue), Bytes({0, 0, 200}));
    EXPECT_EQ(Blended(BlendHueRowsMasked, orange, half, blue), Bytes({100, 50, 100}));
    EXPECT_EQ(Blended(BlendHueRowsMasked, orange, full, gray), orange);
    EXPECT_EQ(Blended(BlendSaturationRowsMasked, orange, full, gray), Bytes({100, 100, 100}));
    EXPECT_EQ(Blended(BlendColorRowsMasked, orange, full, gray), Bytes({100, 100, 100}));
    EXPECT_EQ(Blended(BlendLuminosityRowsMasked, orange, full, {0, 0, 0}), Bytes({0, 0, 0}));
    EXPECT_EQ(Blended(BlendLuminosityRowsMasked, gray, full, blue), Bytes({127, 127, 127}));
    for (auto* blend : {BlendHueRowsMasked, BlendSaturationRowsMasked})
        EXPECT_EQ(Blended(blend, gray, full, blue), gray);
    for (auto* blend :
         {BlendHueRowsMasked, BlendSaturationRowsMasked, BlendColorRowsMasked, BlendLuminosityRowsMasked})
        EXPECT_EQ(Blended(blend, orange, none, blue), orange);
}

TEST(RasterBlend, ChromaPairs) {
    const Bytes full{255};
    EXPECT_EQ(Blended(BlendChromaHueRowsMasked, {128, 60}, full, {200, 128}), Bytes({196, 128}));
    EXPECT_EQ(Blended(BlendChromaHueRowsMasked, {128, 60}, full, {128, 128}), Bytes({128, 60}));
    EXPECT_EQ(Blended(BlendChromaHueRowsMasked, {0, 128}, full, {200, 128}), Bytes({255, 128}));
    EXPECT_EQ(Blended(BlendChromaSaturationRowsMasked, {138, 108}, full, {128, 200}), Bytes({164, 56}));
    EXPECT_EQ(Blended(BlendChromaSaturationRowsMasked, {138, 128}, full, {255, 128}), Bytes({254, 128}));
    EXPECT_EQ(Blended(BlendChromaSaturationRowsMasked, {128, 128}, full, {255, 128}), Bytes({128, 128}));
}

TEST(RasterBlend, TablesGiveEachPixelItsPaint) {
    // Two rows of two pixels with bytes between the rows, which stay.
    const Bytes pixels{200, 100, 0, 200, 100, 0, 1, 90, 90, 90, 0, 100, 200, 1};
    const Bytes index{3, 7, 1, 7, 3, 1};
    Bytes table(768);
    table[512 + 3] = 255; // 3 is blue, 7 is black
    Bytes result(14, 9);
    BlendHueRowsTableOpacity(2, 2, pixels.data(), 7, index.data(), 3, result.data(), 7, table.data(), 255);
    EXPECT_EQ(result, Bytes({0, 0, 200, 200, 100, 0, 9, 90, 90, 90, 0, 0, 200, 9}));

    const Bytes chroma{128, 60, 128, 60};
    Bytes aTable(256, 128), bTable(256, 128), mixed(4);
    aTable[3] = 200;
    BlendChromaHueRowsTableOpacity(1, 2, chroma.data(), 0, index.data(), 0, mixed.data(), 0, aTable.data(),
                                   bTable.data(), 255);
    EXPECT_EQ(mixed, Bytes({196, 128, 128, 60}));
}

TEST(RasterMatte, LaysOverWhiteAndBack) {
    const Bytes pixels{0, 100, 255, 0, 100, 255, 0, 100, 255, 0, 100, 255};
    const Bytes mask{255, 128, 1, 0};
    Bytes matted(12), back(12);
    MatteRows(1, 4, 3, pixels.data(), 0, mask.data(), 0, matted.data(), 0);
    EXPECT_EQ(matted, Bytes({0, 100, 255, 127, 177, 255, 254, 254, 255, 255, 255, 255}));
    UnmatteRows(1, 4, 3, matted.data(), 0, mask.data(), 0, back.data(), 0);
    EXPECT_EQ(back, Bytes({0, 100, 255, 0, 99, 255, 0, 0, 255, 0, 0, 0}));

    const Bytes dark{10}, half{128};
    Bytes result(1);
    UnmatteRows(1, 1, 1, dark.data(), 0, half.data(), 0, result.data(), 0);
    EXPECT_EQ(result, Bytes({0}));
}

TEST(RasterMatte, ColorUnderMattedPixels) {
    const Bytes source{200, 200, 200, 200}, mask{255, 128, 0, 0}, coverage{255, 255, 255, 0};
    Bytes result(4);
    CompositePlaneRows(1, 4, source.data(), 0, 1, mask.data(), 0, coverage.data(), 0, result.data(), 0, 1,
                       55);
    EXPECT_EQ(result, Bytes({200, 101, 0, 200}));
}
