#include "TOOLPROJ/rasterio/Jpeg/Block.h"
#include "TOOLPROJ/rasterio/Jpeg/Huffman.h"
#include "TOOLPROJ/rasterio/Testing/Pictures.h"
#include "TOOLPROJ/rasterio/Testing/Suites.h"

#include <cmath>
#include <gmock/gmock.h>

namespace {
int Waves(int x, int y, int channel) {
    return int(128 + 100 * std::sin(x / (9.0 + channel) + y / 14.0) + 15 * std::sin(x * y / 40.0));
}

double MeanDifference(const std::string& a, const std::string& b) {
    double sum = 0;
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) sum += std::abs(uint8_t(a[i]) - uint8_t(b[i]));
    return a.size() == b.size() ? sum / double(a.size()) : 255;
}

struct Jpeg : Pictures {
    // The samples that djpeg reads; none when it warns.
    static std::string Decoded(ImageRef image, const JpegExportSettings& settings, size_t planes) {
        EXPECT_EQ(ExportToFile(image, JpegRequest(settings), Path("a.jpg")), kNoError);
        const std::string picture = OutputOf("djpeg -strict " + Path("a.jpg"));
        const size_t count = size_t(image->width) * size_t(image->height) * planes;
        return picture.size() < count ? "" : picture.substr(picture.size() - count);
    }
};

TEST_F(Jpeg, EveryKindIsReadAndProgressiveGivesTheSamePixels) {
    for (const ImageMode mode : {kGrayMode, kRgbMode}) {
        for (const auto& [width, height] : {std::pair(1, 1), {129, 17}, {200, 263}}) {
            const ImageRef image = MakeImage(mode, width, height, false, Waves);
            const size_t planes = size_t(image->channelCount);
            for (JpegExportSettings settings : {JpegExportSettings{},
                                                {.qualityPercent = 100, .downsampling = 0},
                                                {.smoothing = 2, .optimized = 1}}) {
                SCOPED_TRACE(testing::Message() << mode << ' ' << width << ' ' << settings.qualityPercent);
                const std::string baseline = Decoded(image, settings, planes);
                EXPECT_LT(MeanDifference(baseline, SamplesOf(image, int32_t(planes))),
                          settings.downsampling ? 8 : 1);
                settings.progressive = 1;
                EXPECT_TRUE(Decoded(image, settings, planes) == baseline);
            }
        }
    }
}

TEST_F(Jpeg, LongRunsOfEmptyBlocksAreCut) {
    const ImageRef image = MakeImage(kGrayMode, 1600, 1400, false, [](int, int, int) { return 77; });
    EXPECT_TRUE(Decoded(image, {.qualityPercent = 100, .progressive = 1}, 1) == SamplesOf(image, 1));
}

TEST_F(Jpeg, IndicesAndInksKeepTheirColours) {
    const ImageRef indexed = MakeImage(kIndexedMode, 16, 16, false, [](int, int, int) { return 7; });
    uint8_t* palette = hostGlobals->hostServices->imageDocs->GetImageDocPalette(indexed);
    palette[7] = 200;
    palette[256 + 7] = 100;
    const ImageRef red =
        MakeImage(kCmykMode, 16, 16, false, [](int, int, int ink) { return ink == 1 || ink == 2 ? 0 : 255; });
    EXPECT_LT(MeanDifference(Decoded(indexed, {.smoothing = 1}, 3).substr(0, 3), "\xc8\x64\x07"), 2);
    EXPECT_LT(MeanDifference(Decoded(red, {}, 3).substr(0, 3), {"\xff\0\0", 3}), 2);
    EXPECT_LT(MeanDifference(OutputOf("gm convert " + Path("a.jpg") + " -colorspace RGB rgb:-").substr(0, 3),
                             {"\xff\0\0", 3}),
              2);
}

TEST_F(Jpeg, SmoothingReachesAcrossTiles) {
    const ImageRef dot = MakeImage(kGrayMode, 200, 200, false,
                                   [](int x, int y, int) { return x == 128 && y == 127 ? 255 : 0; });
    const std::string smooth = Decoded(dot, {.qualityPercent = 100, .smoothing = 6}, 1);
    EXPECT_NEAR(smooth.at(127 * 200 + 128), 15, 3);
    EXPECT_NEAR(smooth.at(128 * 200 + 127), 29, 3);
}

TEST(JpegBlocks, SmallQuotientsAreCutOffAndLargerOnesRounded) {
    JpegQuantTable table;
    table.fill(80);
    // A flat block's only coefficient is eight times its level.
    for (const auto [level, plain, optimized] :
         {std::array{17, 1, 0}, {9, 0, 0}, {-16, -1, 0}, {26, 3, 3}, {-24, -2, -2}}) {
        const std::vector<float> samples(64, float(128 + level));
        JpegBlock block;
        TransformBlock(samples.data(), 8, table, false, block);
        EXPECT_EQ(block.coefficients[0], plain);
        TransformBlock(samples.data(), 8, table, true, block);
        EXPECT_EQ(block.coefficients[0], optimized);
    }
}

TEST(JpegHuffman, CountsLikeFibonacciNumbersStillGiveShortCodes) {
    SymbolCounts counts{1, 2};
    for (size_t i = 2; i < 50; ++i) counts[i] = counts[i - 1] + counts[i - 2];
    const JpegHuffmanTable table = MakeOptimalHuffmanTable(counts);
    int32_t used = 0; // of all codes of 16 bits
    for (size_t i = 0; i < 50; ++i) {
        ASSERT_THAT(table.entries[i].length, testing::AllOf(testing::Ge(1), testing::Le(16)));
        used += 1 << (16 - table.entries[i].length);
    }
    EXPECT_EQ(used, 65535) << "all but the one of all ones";
}
} // namespace
