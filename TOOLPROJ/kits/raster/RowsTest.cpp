#include "TOOLPROJ/kits/raster/Rows.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Tables.h"
#include "TOOLPROJ/kits/raster/Histogram.h"
#include "TOOLPROJ/kits/raster/Sampling.h"

#include <gmock/gmock.h>

#include <numeric>
#include <vector>

using testing::Each;
using testing::ElementsAre;

static std::vector<int> BandHeights(int16_t rows, int32_t limit) {
    const ShortRect area{100, 7, int16_t(100 + rows), 9};
    ShortRect bands[16];
    std::vector<int> heights(size_t(SplitIntoBands(1, limit, &area, bands)));
    int16_t next = 100;
    for (size_t i = 0; i < heights.size(); ++i) {
        EXPECT_EQ(bands[i].top, next);
        EXPECT_EQ(bands[i].left, 7);
        EXPECT_EQ(bands[i].right, 9);
        next = bands[i].bottom;
        heights[i] = bands[i].bottom - bands[i].top;
    }
    EXPECT_EQ(next, 100 + rows);
    return heights;
}

TEST(RasterRows, BandsCoverAnArea) {
    EXPECT_THAT(BandHeights(9, 4), ElementsAre(3, 3, 3, 0));
    EXPECT_THAT(BandHeights(5, 16), ElementsAre(1, 1, 1, 1, 1));
    EXPECT_THAT(BandHeights(10, 8), ElementsAre(2, 2, 2, 2, 2, 0, 0, 0));
    EXPECT_THAT(BandHeights(0, 4), ElementsAre());

    const ShortRect area{1, 10, 2, 15};
    ShortRect columns[2];
    ASSERT_EQ(SplitIntoBands(0, 2, &area, columns), 2);
    EXPECT_EQ(columns[0].right, 13);
    EXPECT_EQ(columns[1].left, 13);
    EXPECT_EQ(columns[1].bottom, 2);
}

TEST(RasterRows, CopiesPlanesAndPixels) {
    std::vector<uint8_t> source(2 * 12);
    std::iota(source.begin(), source.end(), 0);

    uint8_t plane[6] = {};
    CopyRows(2, 3, source.data() + 1, 12, 3, plane, 3, 1);
    EXPECT_THAT(plane, ElementsAre(1, 4, 7, 13, 16, 19));

    uint8_t pixels[12] = {};
    ReplicateRows(2, 2, source.data(), 12, 5, pixels, 6, 7, 3);
    EXPECT_THAT(pixels, ElementsAre(0, 1, 2, 3, 4, 5, 12, 13, 14, 15, 16, 17));
}

TEST(RasterRows, TheHostMayTakeOver) {
    static int32_t answer;
    HostBitmapOps operations{};
    operations.CopyRows = [](int32_t, int32_t, const uint8_t*, int32_t, int32_t, uint8_t* destination,
                             int32_t, int32_t) {
        destination[0] = 9;
        return answer;
    };
    BuildTables();
    hostGlobals->hasBitmapOps = 1;
    HostServices services{};
    services.bitmapOps = &operations;
    hostGlobals->hostServices = &services;

    const uint8_t source[3] = {1, 2, 3};
    uint8_t destination[3] = {};
    answer = 1;
    EXPECT_EQ(CopyRows(1, 3, source, 3, 1, destination, 3, 1), 1);
    EXPECT_THAT(destination, ElementsAre(9, 0, 0));
    answer = 0;
    CopyRows(1, 3, source, 3, 1, destination, 3, 1);
    EXPECT_THAT(destination, ElementsAre(1, 2, 3));
    hostGlobals->hasBitmapOps = 0;
}

TEST(RasterSampling, RampsEndOnTheirLastValue) {
    uint8_t ramp[5];
    FillRamp(5, 0, 255, ramp);
    EXPECT_THAT(ramp, ElementsAre(0, 64, 128, 191, 255));
    FillRamp(5, 255, 0, ramp);
    EXPECT_THAT(ramp, ElementsAre(255, 191, 127, 64, 0));
}

TEST(RasterSampling, CubicSamples) {
    const uint8_t block[16] = {9, 9, 9, 9, 0, 255, 255, 0, 9, 9, 9, 9, 9, 9, 9, 9};
    EXPECT_EQ(SampleBicubic(block, 0, 0, -0.6), 255);
    EXPECT_EQ(SampleBicubic(block, 0.5f, 0, -0.6), 255); // 293.25 without the limit
    const uint8_t step[16] = {0, 0, 100, 100, 0, 0, 100, 100, 0, 0, 100, 100, 0, 0, 100, 100};
    EXPECT_NEAR(SampleBicubic(step, 0.5f, 0.25f, -0.6), 50, 1e-9);
    EXPECT_EQ(SampleBicubic(step, 0, 0.25f, -0.6), 0);

    // Callers cut the fraction off: an even area must not get darker.
    uint8_t even[16];
    std::fill(std::begin(even), std::end(even), 77);
    for (float fraction = 0; fraction < 1; fraction += 0.01f)
        EXPECT_EQ(SampleBicubic(even, fraction, 0.7f, -0.6), 77);
}

TEST(RasterSampling, ShrinksInPlace) {
    uint8_t row[8] = {10, 0, 20, 0, 30, 0, 90, 0}; // every other byte
    ShrinkRow(4, row, 2, 3, row, 2);
    // Each new pixel covers 4/3 old ones: (10 x 3 + 20) / 4, (20 x 2 + 30 x 2) / 4, (30 + 90 x 3) / 4.
    EXPECT_THAT(row, ElementsAre(12, 0, 25, 0, 75, 0, 90, 0));
    ShrinkRow(3, row, 2, 3, row, 2);
    EXPECT_THAT(row, ElementsAre(12, 0, 25, 0, 75, 0, 90, 0));
}

TEST(RasterHistogram, DescribesTheLevels) {
    struct Case {
        std::vector<uint8_t> levels;
        int peak;
        double mean, deviation, halfCountBins;
        int displayScale;
    };
    const Case cases[] = {
        {std::vector<uint8_t>(100, 40), 40, 40, 0, 0, 111},
        {{200, 10, 200, 10}, 10, 105, 95, 0, 2},
        {{10, 20, 30, 40}, 10, 25, std::sqrt(125.0), 1, 1},
        {{5, 5, 5, 9}, 5, 6, std::sqrt(3.0), 0, 3},
        {{}, 0, 0, 0, 0, 1},
    };
    for (const Case& tested : cases) {
        HistogramStats stats;
        ResetHistogram(&stats);
        AddRowsToHistogram(1, int32_t(tested.levels.size()), tested.levels.data(), 0, 1, &stats);
        ComputeHistogramStats(&stats);
        EXPECT_EQ(stats.peakLevel, tested.peak);
        EXPECT_DOUBLE_EQ(stats.mean, tested.mean);
        EXPECT_DOUBLE_EQ(stats.stdDev, tested.deviation);
        EXPECT_EQ(stats.halfCountBins, tested.halfCountBins);
        EXPECT_EQ(stats.displayScale, tested.displayScale);
    }
}

TEST(RasterRows, BytesAreLookedUpAlsoInPlace) {
    constexpr int32_t kRows = 3, kPixels = 150, kRowBytes = 160;
    uint8_t table[256];
    for (int32_t i = 0; i < 256; ++i) table[i] = uint8_t(i * 7 + 3);
    std::vector<uint8_t> before(kRows * kRowBytes);
    for (size_t i = 0; i < before.size(); ++i) before[i] = uint8_t(i * 3);
    std::vector<uint8_t> bytes = before;
    ApplyLookupTable(kRows, kPixels, bytes.data(), kRowBytes, bytes.data(), kRowBytes, table);
    for (size_t i = 0; i < bytes.size(); ++i)
        ASSERT_EQ(bytes[i], i % kRowBytes < kPixels ? table[before[i]] : before[i]) << i;
}
